import { Result, ResultAsync } from 'neverthrow'
import { showErrorDialog, showOpenDialog, showSaveDialog } from '../../../foundation/dialogs/nativeDialogs'
import { getPath } from '../../../foundation/messages/systemRequests'
import {
  dirname,
  join,
  makeDirectorySafe,
  readFileSafe,
  writeFileSafe,
} from '../../../foundation/system/files'
import { getErrorFromUnknown } from '../../../foundation/tasks/errors'
import { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { analyzeTranscriptDiff } from './analyzeTranscriptDiff'
import { computeTranscriptDiff } from './computeTranscriptDiff'
import { getTranscriptDiffInUnixDiffFormat } from './unixDiffFormat'

/** Asks for two exported transcripts, and saves their differences and a report on them. */
export async function compareTranscriptFiles(): Promise<void> {
  const folder = await getAndMakeTranscriptExportFolder()
  if (folder.isErr()) {
    console.error('Cannot access or make transcript export folder', folder.error)
    await showErrorDialog('Cannot access or make transcript export folder')
    return
  }
  const left = await chooseTranscript('Transcript 1 (left)', folder.value)
  const right = left && (await chooseTranscript('Transcript 2 (right)', dirname(left)))
  if (!left || !right) return console.info('DEBUG: No transcripts selected for comparison. Doing nothing.')
  const items = await ResultAsync.combine([
    importTranscriptItemsFromJson(left),
    importTranscriptItemsFromJson(right),
  ])
  if (items.isErr())
    return console.error('DEBUG: Failed to import project transcript for diff. Error: ', items.error)

  const chunks = computeTranscriptDiff(...items.value)
  const diff = getTranscriptDiffInUnixDiffFormat(chunks)
  const report = JSON.stringify(analyzeTranscriptDiff(chunks), null, 2)
  console.info(`DEBUG: Transcript unix diff: \n\n${diff}\n`)
  console.info(`DEBUG: Transcript comparison metrics: \n\n${report}\n`)

  const diffFile = await save(
    'diff',
    diff,
    { name: 'Save Transcript Diff', extensions: ['diff'] },
    dirname(left),
  )
  if (!diffFile) return
  const reportFilter = { name: 'Save Transcript Comparison Report', extensions: ['json'] }
  const reportFile = await save('report', report, reportFilter, dirname(diffFile))
  if (!reportFile) return
  console.info(
    `DEBUG: Diff between transcripts '${left}' and '${right}' is complete! Saved reports to ${diffFile} and ${reportFile}`,
  )
}

const getAndMakeTranscriptExportFolder = () =>
  getPath('userData')
    .map(userData => join(userData, 'transcriptExports'))
    .andThrough(makeDirectorySafe)

async function chooseTranscript(name: string, defaultPath: string): Promise<string | undefined> {
  const filters = [{ name, extensions: ['json'] }]
  return (await showOpenDialog({ defaultPath, filters, properties: ['openFile'] })).filePaths[0]
}

const parseItems = Result.fromThrowable((json: string) => {
  const items = TranscriptItem.mapItems(JSON.parse(json))
  const hasTimes = ({ start, end }: TranscriptItem) => [start?.userTime, end?.userTime].every(Number.isFinite)
  if (!items.every(hasTimes)) throw new Error('The file holds no transcript items')
  return items
})

const importTranscriptItemsFromJson = (file: string) => readFileSafe(file).andThen(parseItems)

/** Gives the file only when it was written. */
async function save(
  what: string,
  text: string,
  filter: { name: string; extensions: string[] },
  defaultPath: string,
) {
  const { filePath } = await showSaveDialog({ defaultPath, filters: [filter] })
  if (!filePath) {
    console.error(`DEBUG: No save file specified for ${what}, exiting.`)
    return undefined
  }
  const written = await writeFileSafe(filePath, text)
  if (written.isOk()) return filePath
  console.error(`DEBUG: Failed to save the ${what}. Error: `, written.error)
  await showErrorDialog(getErrorFromUnknown(written.error).message)
  return undefined
}
