import { standardResolutions } from '../../foundation/media/videoResolutions'
import { getExtension } from '../../foundation/system/files'
import type { ExportSettings } from '../../model/project/export/ExportSettings'

const defaultWavExportSettings: ExportSettings = {
  format: 'wav',
  options: { bitResolution: '16', sampleRate: 48_000, channels: 2 },
}
const defaultOpusExportSettings: ExportSettings = { format: 'opus', options: { bitrate: 128_000 } }

/** For an export of which nothing is known but its file's name. */
export function getDefaultExportSettingsForFilePath(file: string): ExportSettings {
  const format = getExtension(file).toLowerCase()
  switch (format) {
    case 'mp3':
    case 'm4a':
      return { format }
    case 'mp4':
      return {
        format,
        options: { frameRate: 30, dimensions: standardResolutions.res1080, quality: 'medium' },
      }
    case 'opus':
      return defaultOpusExportSettings
    default:
      return defaultWavExportSettings
  }
}
