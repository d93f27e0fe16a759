import { dottedExtension, fileExtensions } from '../../../foundation/constants'
import { basename, dirname, join, makeDirectory } from '../../../foundation/system/files'
import { isMac } from '../../../foundation/system/nodeShim'
import type { CancelToken } from '../../../foundation/tasks/cancellation'
import { getFenra } from '../engine/getFenra'
import type { ExportSettings } from '../export/ExportSettings'
import type { ProgressCallback } from '../export/ProjectExporter'
import type { VerboloProject } from '../VerboloProject'
import { addMediaFile, copyMediaFile } from './mediaFiles'

const format: ExportSettings = {
  format: 'wav',
  options: { bitResolution: '16', sampleRate: 48_000, channels: 2 },
}

/** For comparing the sound of two versions: a folder with the project, its media, and what it sounds like now. */
export async function writeGoldenSample(
  { audioModel, durationEditTime, name: projectName }: VerboloProject,
  testProjectPath: string,
  onProgress?: ProgressCallback,
  cancelToken?: CancelToken,
): Promise<void> {
  const extension = dottedExtension(fileExtensions.nvxproj)
  const name = basename(testProjectPath, extension)
  const folder = join(dirname(testProjectPath), name)
  await makeDirectory(folder)

  // The open project must not come to depend on the copies.
  const sample = await audioModel.csProject.clone()
  const copies: [source: string, copy: string][] = []
  try {
    for (const source of sample.sources()) {
      if (!(await getFenra().isMediaFile(source)))
        throw new Error(`${source} can't be read as sound or pictures.`)
      copies.push([source, await addMediaFile(copyMediaFile, source, folder)])
    }
    for (const [source, copy] of copies) sample.updateSourcePath(source, copy)
    await sample.save(join(folder, name + extension), folder)
  } finally {
    // Sounds that both projects have open go by the path that was given last.
    for (const [source, copy] of copies) sample.updateSourcePath(copy, source)
    sample.dispose()
  }
  const soundFile = join(folder, `${projectName}-${isMac ? 'mac' : 'win'}.wav`)
  await audioModel.exportAudio(soundFile, 0, durationEditTime, format, onProgress, cancelToken)
}
