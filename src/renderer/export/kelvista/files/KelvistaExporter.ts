import {
  basename,
  getFileNameWithoutExtension,
  join,
  shortenFileName,
} from '../../../foundation/system/files'
import type { CancelToken } from '../../../foundation/tasks/cancellation'
import type { KelvistaModel } from '../../../model/project/engine/KelvistaModel'
import type { ExportSettings } from '../../../model/project/export/ExportSettings'
import type { ProgressCallback } from '../../../model/project/export/ProjectExporter'
import { toFileName } from '../../../model/project/files/backupFiles'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { strings } from '../../../resources/strings'
import { getDefaultExportSettingsForFilePath } from '../../file/getDefaultExportSettingsForFilePath'

const maxExportNameLength = 40

/** Renders all of a project for the video editor. */
export interface KelvistaExporter {
  readonly mediaFile: string
  /** The model is the project's own, or a snapshot of it. */
  write(model: KelvistaModel, onProgress: ProgressCallback, token?: CancelToken): Promise<void>
}

/** The original is what a link begins with; it alone has no tag in its name. */
export function createKelvistaExporter(
  project: VerboloProject,
  folder: string,
  { visualIsSupported = true, isOriginal = false } = {},
): KelvistaExporter {
  const {
    hasVisual,
    videoFrameRate: frameRate,
    canvasWidth: width,
    canvasHeight: height,
  } = project.audioModel
  const settings: ExportSettings =
    visualIsSupported && hasVisual
      ? { format: 'mp4', options: { frameRate, dimensions: { width, height }, quality: 'medium' } }
      : getDefaultExportSettingsForFilePath('sound.wav')
  const ending = `${isOriginal ? '' : strings.exportKelvista.syncFileNameTag}.${settings.format}`
  const name = getExportName(project, folder)

  // The project may play an earlier render that came back to it under this very name.
  const played = project.audioModel.getSources().map(source => source.toLowerCase())
  let mediaFile = join(folder, name + ending)
  for (let number = 2; played.includes(mediaFile.toLowerCase()); number++) {
    mediaFile = join(folder, `${name} (${number})${ending}`)
  }
  return {
    mediaFile,
    write: (model, onProgress, token) =>
      model.exportAudio(mediaFile, 0, model.duration, settings, onProgress, token),
  }
}

/** An unsaved project is named after its first words, which can hold anything. */
function getExportName({ name, audioModel }: VerboloProject, folder: string): string {
  const firstSource = getFileNameWithoutExtension(audioModel.getSources().find(Boolean) ?? '')
  return shortenFileName(
    toFileName(name ?? '') || toFileName(firstSource) || basename(folder),
    maxExportNameLength,
  )
}
