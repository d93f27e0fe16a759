/*
 * Checks that generateAvatarHandler either explains in a dialog why nothing is made, or closes the
 * flyout and generates exactly once. Each case changes a small speech project in one way and runs
 * the real handler against stubbed playback and generation.
 */
import { expect, test, vi } from 'vitest'
import type { AvatarActor } from '../../../../protocols/avatars'
import { dialogSlot, onCloseInputDialog } from '../../../foundation/dialogs/inWindowDialogs'
import { insertTextAtPosition } from '../../../model/project/edits/insertTextAtPosition'
import { openSpeechProject } from '../../../model/project/testing/openSpeechProject'
import { generateAvatarHandler } from './generateAvatarHandler'

const actor = { id: 'ada', name: 'Ada', provider: 'did' } as AvatarActor
/**
 * No voice is handed over and the action is 'generate', so none of the handler's checks is
 * skipped.
 */
const choice = { actor, outputResolution: '_480', ttsProviderConfig: null, action: 'generate' } as const

test.each([
  ['silence', 'You must first record'],
  ['typed words', 'scripted text with no associated audio'],
  ['the same actor', 'has not changed'],
  ['the same actor and a word less', null],
])('for %s the panel explains: %s', async (change, explanation) => {
  const { project, find } = openSpeechProject('one 1 um 1 two 1')
  const { sectionsModel } = project.transcriptModel
  const avatarData = { selectedAvatar: actor, shouldRegenerate: false }
  // Every case stores the same actor with nothing to regenerate, so without another change the
  // handler reaches its last check and refuses.
  project.update(() => sectionsModel.modifySectionData(0, 'avatarData', avatarData))
  if (change === 'silence') project.audioEdits.silence(0, project.durationEditTime)
  if (change === 'typed words') {
    project.wordEdits.insertPlaceholderWordAtIndex(3)
    insertTextAtPosition(project, { wordIndex: 3, letterIndex: 0 }, 'three')
  }
  // Deleting "um" is what lets the same actor through.
  if (!explanation) project.audioEdits.rippleDelete(find('um').start.editTime, find('um').end.editTime)

  const [closeFlyout, generateAvatar] = [vi.fn(), vi.fn()]
  const editor = { project, playback: { pause() {} }, avatars: { generateAvatar } }
  // Not awaited yet, because the handler returns the dialog's promise and the dialog must be
  // answered first.
  const handled = generateAvatarHandler(editor, sectionsModel.sections[0], choice, closeFlyout)
  if (explanation) {
    await expect.poll(() => dialogSlot.getState().subtitle).toContain(explanation)
    onCloseInputDialog('ok', true)
  }
  await handled
  const times = explanation ? 0 : 1
  expect([closeFlyout, generateAvatar].map(({ mock }) => mock.calls.length)).toEqual([times, times])
})
