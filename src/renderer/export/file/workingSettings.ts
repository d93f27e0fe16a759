import { standardResolutions } from '../../foundation/media/videoResolutions'
import type { ExportSettings, VideoExportOptions } from '../../model/project/export/ExportSettings'
import { dropdownOptions, type FileExportFormat, getOptionRows, type OptionRow } from './dropdownOptions'
import type { FileExportPresetEditor, PresetDetails } from './fileExportPresets'

type Size = VideoExportOptions['dimensions']

/** What the export dialog shows and changes. Every id in it is one of the option table. */
interface WorkingSettings extends PresetDetails {
  /** Of a film. */
  size: Size
}

const defaultSettings = {
  wav: { bitResolution: 'bit16', sampleRate: 'rate48000', channels: 'stereo' },
  mp4: { frameRate: 'fps30', quality: 'medium' },
  mp3: null,
  m4a: null,
}

export function getSettingsForFormat(format: FileExportFormat, canvas: Size): WorkingSettings {
  const hasCanvas = canvas.width > 0 && canvas.height > 0
  const size = hasCanvas ? canvas : standardResolutions.res1080
  if (format !== 'mp4') return { format, settings: defaultSettings[format], size }
  return { format, settings: { ...defaultSettings.mp4, dimensions: hasCanvas ? 'current' : 'res1080' }, size }
}

/** What the preset lacks, or names by an unknown id, gets its default; a film always has the canvas's size. */
export function getSettingsForPreset(
  presets: FileExportPresetEditor,
  id: string,
  canvas: Size,
): WorkingSettings {
  const preset = presets.getPreset(id)
  const format = preset && Object.hasOwn(dropdownOptions, preset.format) ? preset.format : 'wav'
  let working = getSettingsForFormat(format, canvas)
  // Presets start from the rate of a CD, not from that of the format switch.
  if (format === 'wav') working = withOption(working, 'sampleRate', 'rate44100')
  for (const [name, { options }] of getOptionRows(format)) {
    const optionId = preset?.settings?.[name]
    if (optionId && Object.hasOwn(options, optionId)) working = withOption(working, name, optionId)
  }
  return working
}

export function withOption(working: WorkingSettings, name: string, optionId: string): WorkingSettings {
  return { ...working, settings: { ...working.settings, [name]: optionId } }
}

export function toExportSettings({ format, settings, size }: WorkingSettings): ExportSettings {
  const getValue = <Value>({ options }: OptionRow<Value>, optionId = '') => options[optionId].value
  const { wav, mp4 } = dropdownOptions
  switch (format) {
    case 'wav': {
      const bitResolution = getValue(wav.bitResolution, settings?.bitResolution)
      const sampleRate = getValue(wav.sampleRate, settings?.sampleRate)
      const channels = getValue(wav.channels, settings?.channels)
      return { format, options: { bitResolution, sampleRate, channels } }
    }
    case 'mp4': {
      const frameRate = getValue(mp4.frameRate, settings?.frameRate)
      const quality = getValue(mp4.quality, settings?.quality)
      return { format, options: { frameRate, quality, dimensions: size } }
    }
    default:
      return { format }
  }
}
