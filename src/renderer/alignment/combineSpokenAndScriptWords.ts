import type { TranscriptItem } from '../model/transcript/TranscriptItem'
import { VerboloTime } from '../model/transcript/VerboloTime'

export const isScriptItem = (item: TranscriptItem) => item.scriptOnly

/** While a script is read aloud: what has been said so far, and the script pushed along behind it. */
export function combineSpokenAndScriptWords(
  existingItems: readonly TranscriptItem[],
  spokenItems: readonly TranscriptItem[],
): TranscriptItem[] {
  const offset = spokenItems.reduce((latest, item) => Math.max(latest, item.end.editTime), 0)
  const move = (time: VerboloTime) => VerboloTime.fromEditTime(time.editTime + offset, time.editRate)
  const script = existingItems.map(item =>
    item.modifiedCopyWithNewId({ start: move(item.start), end: move(item.end) }),
  )
  return [...spokenItems, ...script]
}
