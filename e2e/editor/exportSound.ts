import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { answerDialog } from '../application/dialogs'
import type { EditorWindow } from './EditorWindow'
import { sampleRate } from './toneWords'

/** Exports the open project into that folder as a person does, in mono with 16 bits, and reads the file. */
export async function exportSound(editor: EditorWindow, folder: string): Promise<number[]> {
  const { page } = editor
  const file = join(folder, 'talk.wav')
  await editor.button('Export').click()
  await editor.button('Export to File...').click()
  for (const [list, option] of [
    ['Preset', 'Basic Mono'],
    ['Sample Rate', `${sampleRate}`],
  ]) {
    await editor.button(list).click()
    await page.getByRole('option', { name: option }).click()
  }
  await editor.press('Enter')
  await answerDialog(page, 'Save', file)
  await page.getByText('Exported talk as .wav').waitFor()

  const bytes = readFileSync(file)
  const start = bytes.indexOf('data') + 8
  const length = bytes.readUInt32LE(start - 4) / 2
  return Array.from({ length }, (_, index) => bytes.readInt16LE(start + 2 * index) / 2 ** 15)
}
