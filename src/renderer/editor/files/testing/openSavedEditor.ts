import { existsSync, mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { vi } from 'vitest'
import { findBackups } from '../../../model/project/files/findBackups'
import { open } from '../../../model/project/testing/openWorkspace'
import { openTestEditor } from '../../testing/openTestEditor'

/** The test editor with the words "one two three", unsaved, and with what tests of its files need. */
export async function openUnsavedEditor() {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  const page = await openTestEditor('one 0.25 two 0.25 three 0.25')
  mkdirSync(page.projects, { recursive: true })
  page.editor.project.updateTimeStamp(false)
  return Object.assign(page, {
    /** Where the project of that name is saved. */
    fileOf: (name: string) => join(page.projects, name, `${name}.verbolo`),
    /** For the dialogs that are to come, in their order. */
    answer(...answers: Parameters<typeof page.dialogs.answerNext>[0][]) {
      for (const answer of answers) page.dialogs.answerNext(answer)
    },
    /** Also where a dialog is still closing, during which the command does nothing. */
    delete: (word: string) => page.select(word).editor.editing.deleteSelection(),
    /** The messages of the dialogs since the last call. */
    takeMessages: () => page.dialogs.shown.splice(0).map(dialog => dialog.message),
  })
}

/** Saved as "Talk". */
export async function openSavedEditor() {
  const page = await openUnsavedEditor()
  await page.editor.saving.saveAsWithTarget(join(page.projects, 'Talk'))
  return Object.assign(page, { file: page.fileOf('Talk'), folder: join(page.projects, 'Talk') })
}

export const countBackups = async (projectFolder: string) =>
  (await findBackups(join(projectFolder, 'Backup')).catch(() => [])).length

export const list = (folder: string) => (existsSync(folder) ? readdirSync(folder).sort() : [])

export async function readWords(file: string): Promise<string> {
  const project = await open(file)
  const words = project.transcript.items.map(item => item.displayText).join(' ')
  project.dispose()
  return words
}

/** Holds back the next file that the project writes, after its content was taken, until the test lets it go on. */
export function holdNextWrite({ editor }: Awaited<ReturnType<typeof openUnsavedEditor>>) {
  const { audioModel } = editor.project
  const save = audioModel.save.bind(audioModel)
  const [begun, released] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  const writes = vi.spyOn(audioModel, 'save').mockImplementationOnce(async (...args) => {
    await save(...args)
    begun.resolve()
    await released.promise
  })
  return { begun: begun.promise, release: released.resolve, writes }
}
