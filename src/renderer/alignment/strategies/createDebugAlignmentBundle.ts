/*
 * Collects what is needed to repeat or examine an alignment in one new folder. The user picks the
 * parent folder, then the sound and the segments are written, followed by the job's facts and
 * copies of the two logs, and at the end the user may have the result shown. The steps run one
 * after another, and a failure rejects and leaves what has been written so far.
 */
import { sendCommand } from '../../foundation/commands/commandBus'
import { showMessageBox, showOpenDialog } from '../../foundation/dialogs/nativeDialogs'
import { getPath } from '../../foundation/messages/systemRequests'
import { copyOrMoveFile, extname, join, makeDirectory, writeFile } from '../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../foundation/system/nodeShim'
import { strings } from '../../resources/strings'
import type { AlignerSegment, CaptionJobFacts } from './AlignerStrategy'
import { segmentsToTextgridFile } from './segmentsToTextgridFile'

/** Writes a folder with all that an alignment was given. `audio` is a path or Opus; `missing` stands for absent facts. */
export async function createDebugAlignmentBundle(
  audio: string | Uint8Array,
  segments: readonly AlignerSegment[],
  job: CaptionJobFacts,
  missing: string,
): Promise<void> {
  // The time in the name keeps a later export from writing over an earlier one.
  const folder = join(await promptForOutputDirectory(), `aligner-debug-bundle-${Date.now()}`)
  console.info(`Writing aligner debug bundle to ${folder}`)
  await makeDirectory(folder)

  // A sound given as a path keeps its extension, and bytes are named as Opus.
  const audioPath = join(folder, `toalign${typeof audio === 'string' ? extname(audio) : '.opus'}`)
  await outputAlignerInputFiles(audio, segments, audioPath, join(folder, 'toalign.textgrid'))
  // `JSON.stringify` gives undefined for absent results, so these too are replaced by `missing`
  // below.
  const texts = {
    'captionJobId.txt': job.captionJobId,
    'captionJobConfigurationId.txt': job.captionServiceConfigurationId,
    'captionJobResultsRaw.json': JSON.stringify(job.captionServiceRawResults),
  }
  for (const [name, text] of Object.entries(texts)) await writeFile(join(folder, name), text ?? missing)
  const logs = await getPath('logs')
  // Turns the error result into a rejection, like the failures of the other steps.
  if (logs.isErr()) throw logs.error
  for (const name of ['main.log', 'renderer.log'])
    await copyOrMoveFile('copy', join(logs.value, name), join(folder, name))

  await promptShowDebugBundleLocation(audioPath)
}

async function outputAlignerInputFiles(
  audio: string | Uint8Array,
  segments: readonly AlignerSegment[],
  audioPath: string,
  textgridPath: string,
): Promise<void> {
  await (typeof audio === 'string' ? copyOrMoveFile('copy', audio, audioPath) : writeFile(audioPath, audio))
  await writeFile(textgridPath, segmentsToTextgridFile(segments))
}

async function promptForOutputDirectory(): Promise<string> {
  // Made before the dialog opens, so that the dialog can start there and the folder exists if it
  // becomes the fallback.
  const defaultPath = join(getNodeShimForCurrentThread().os.homedir(), 'verbolo-aligner-debug-bundles')
  await makeDirectory(defaultPath)
  const { filePaths } = await showOpenDialog({
    title: strings.debug.alignerDebugBundleSaveAsTitle,
    message: strings.debug.alignerDebugBundleSaveAsMessage,
    defaultPath,
    properties: ['openDirectory'],
  })
  // Canceling doesn't stop the export, it only means that the default folder is used.
  if (filePaths[0]) return filePaths[0]
  console.warn(
    'Warning, invalid folder selection (or user canceled) for Aligner Debug Bundle. Using default directory ',
    defaultPath,
  )
  return defaultPath
}

async function promptShowDebugBundleLocation(path: string) {
  const { response } = await showMessageBox({
    type: 'error',
    title: 'Go to Aligner Debug Bundle?',
    message: 'Do you want to show Aligner Debug Bundle Location?',
    buttons: ['No', 'Yes'],
    defaultId: 1,
    noLink: true,
  })
  // The response is the index of the button, so 1 is 'Yes'.
  if (response === 1) sendCommand('showItemInFolder', path)
}
