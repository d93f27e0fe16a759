// Export and import of the dictionary, with their dialogs. Failures have been shown when these return.
import { showErrorDialog, showOpenDialog, showSaveDialog } from '../../foundation/dialogs/nativeDialogs'
import { getAndCreateStoragePath } from '../../foundation/system/environment'
import { dirname, join, makeDirectorySafe, readFile, writeWholeFile } from '../../foundation/system/files'
import { strings } from '../../resources/strings'
import { parsePronunciationDictionary } from './pronunciationDictionary'
import type { Pronunciations } from './storedPronunciations'

const texts = strings.generateScript.pronunciations
const jsonExportIndentation = 3
const filters = [{ name: texts.jsonFileTypeName, extensions: ['json'] }]

export async function exportPronunciationReplacements(list: Pronunciations): Promise<void> {
  const defaultPath = await prepareDefaultPath()
  const { canceled, filePath } = await showSaveDialog({
    title: texts.exportDialogTitle,
    defaultPath,
    filters,
  })
  if (canceled || !filePath) return
  try {
    await writeWholeFile(filePath, JSON.stringify(list, ['source', 'replacement'], jsonExportIndentation))
  } catch (error) {
    await showFailure(error, texts.exportFailed)
  }
}

export async function importPronunciationReplacements(): Promise<Pronunciations | undefined> {
  const { canceled, filePaths } = await showOpenDialog({
    title: texts.importDialogTitle,
    defaultPath: await prepareDefaultPath(),
    filters,
    properties: ['openFile'],
  })
  if (canceled || !filePaths[0]) return undefined
  try {
    return parsePronunciationDictionary(await readFile(filePaths[0]), texts.invalidFileFormat)
  } catch (error) {
    await showFailure(error, texts.importFailed)
    return undefined
  }
}

async function prepareDefaultPath(): Promise<string> {
  const path = await getDefaultPronunciationsFilePath()
  await ensureDefaultPronunciationsDirectoryExists(path)
  return path
}

const getDefaultPronunciationsFilePath = () =>
  getAndCreateStoragePath('documents')
    .orElse(() => getAndCreateStoragePath('home'))
    .map(folder => join(folder, texts.pronunciationsFileName))
    .unwrapOr(texts.pronunciationsFileName)

async function ensureDefaultPronunciationsDirectoryExists(path: string): Promise<void> {
  const made = await makeDirectorySafe(dirname(path))
  if (made.isErr()) await showFailure(made.error, texts.createDirectoryFailed)
}

const showFailure = (error: unknown, fallback: string) =>
  showErrorDialog((error as Error | undefined)?.message || fallback)
