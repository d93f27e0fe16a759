import { expect, test, vi } from 'vitest'
import type { AvatarActor } from '../../../../protocols/avatars'
import { dialogSlot, onCloseInputDialog } from '../../../foundation/dialogs/inWindowDialogs'
import { insertTextAtPosition } from '../../../model/project/edits/insertTextAtPosition'
import { openSpeechProject } from '../../../model/project/testing/openSpeechProject'
import { generateAvatarHandler } from './generateAvatarHandler'

const actor = { id: 'ada', name: 'Ada', provider: 'did' } as AvatarActor

/** A scene that Ada speaks, and the press of the button that has her speak it again. */
function openScene() {
  const speech = openSpeechProject('one 1 um 1 two 1')
  const { project } = speech
  const { sectionsModel } = project.transcriptModel
  project.update(() =>
    sectionsModel.modifySectionData(0, 'avatarData', { selectedAvatar: actor, shouldRegenerate: false }),
  )
  const [closeFlyout, generateAvatar] = [vi.fn(), vi.fn()]
  const choice = { actor, outputResolution: '_480', ttsProviderConfig: null, action: 'generate' } as const
  const editor = { project, playback: { pause() {} }, avatars: { generateAvatar } }
  const press = () => generateAvatarHandler(editor, sectionsModel.sections[0], choice, closeFlyout)
  return { ...speech, closeFlyout, generateAvatar, press }
}

type Speech = ReturnType<typeof openSpeechProject>

test.each<[string, (speech: Speech) => void, string]>([
  [
    'silence',
    ({ project }) => project.audioEdits.silence(0, project.durationEditTime),
    'You must first record',
  ],
  [
    'typed words',
    ({ project }) => {
      project.wordEdits.insertPlaceholderWordAtIndex(3)
      insertTextAtPosition(project, { wordIndex: 3, letterIndex: 0 }, 'three')
    },
    'scripted text with no associated audio',
  ],
  ['the same actor', () => {}, 'has not changed'],
])('the panel stays open and explains itself for %s', async (_, edit, explanation) => {
  const { closeFlyout, generateAvatar, press, ...speech } = openScene()
  edit(speech)
  const explained = press()
  await expect.poll(() => dialogSlot.getState().subtitle).toContain(explanation)
  onCloseInputDialog('ok', true)
  await explained
  expect([closeFlyout.mock.calls, generateAvatar.mock.calls]).toEqual([[], []])
})

test('the same actor can speak a scene again that has lost a word', async () => {
  const { project, find, closeFlyout, generateAvatar, press } = openScene()
  project.audioEdits.rippleDelete(find('um').start.editTime, find('um').end.editTime)
  await press()
  expect([closeFlyout.mock.calls.length, generateAvatar.mock.calls.length]).toEqual([1, 1])
})
