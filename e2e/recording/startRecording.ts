import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Desktop, fakeMicrophone, type StartOptions } from '../application/Desktop'
import { EditorWindow } from '../editor/EditorWindow'

/** A first start, whose microphone hears this WAV file over and over, up to the end of the countdown. */
export async function startRecording(
  desktop: Desktop,
  wav: Uint8Array,
  options: StartOptions = {},
): Promise<EditorWindow> {
  const file = join(desktop.home, 'microphone.wav')
  writeFileSync(file, wav)
  const editor = new EditorWindow(await desktop.start({ ...options, browserFlags: fakeMicrophone(file) }))
  await editor.button('Start recording').click()
  await editor.button('Record at end of project').click()
  // The question about the language.
  await editor.page.getByRole('button', { name: 'Continue', exact: true }).click()
  await stopButton(editor).waitFor()
  return editor
}

export const stopButton = (editor: EditorWindow) => editor.page.getByLabel('Stop recording', { exact: true })
