import { nameLetter } from '../../chrome/shortcuts/keyBinder'
import { isMac } from '../../foundation/system/nodeShim'
import type { FindSession } from './FindSession'

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey'>
/** What has the keyboard while the panel has the focus. */
export type KeyPlace = 'findBox' | 'replacementField' | 'button'

/** Returns whether the key is used up. */
export function handleFindKey(session: FindSession, event: Key, place: KeyPlace): boolean {
  const key = ((isMac ? event.metaKey : event.ctrlKey) ? 'mod+' : '') + nameLetter(event)
  // The replacement field edits its own text: Delete there must not take the selected sound.
  const isOwnKey = place !== 'replacementField'
  if (key === 'escape') session.setMode('none')
  else if (key === 'mod+g' || (event.key === 'Enter' && place !== 'button'))
    session.step(event.shiftKey ? -1 : 1)
  else if (key === 'delete' && isOwnKey) session.deleteCurrent()
  else if (key === 'mod+z' && isOwnKey) session.travel(event.shiftKey ? 'redo' : 'undo')
  else return false
  // Delete edits the text of the find box as well.
  return key !== 'delete'
}
