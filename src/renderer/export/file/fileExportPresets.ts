import { PresetEditor } from '../../foundation/settings/PresetEditor'
import { StaticSettings } from '../../foundation/system/persistentStore'
import { strings } from '../../resources/strings'
import type { FileExportFormat } from './dropdownOptions'

export interface PresetDetails {
  format: FileExportFormat
  /** The chosen id for each option's name; null for formats without options. */
  settings: Readonly<Record<string, string>> | null
}

export interface FileExportPreset extends PresetDetails {
  label: string
}

export type FileExportPresetEditor = PresetEditor<FileExportPreset>

export const factoryPresetKeys = {
  defaultPreset: 'default-preset',
  highResolution: 'high-resolution',
  basicMono: 'basic-mono',
  defaultVideo: 'default-video',
} as const

const labels = strings.exportToFile.presets

const factoryPresets: Record<string, FileExportPreset> = {
  [factoryPresetKeys.defaultPreset]: {
    label: labels.defaultPreset,
    format: 'wav',
    settings: { bitResolution: 'bit16', channels: 'stereo', sampleRate: 'rate44100' },
  },
  [factoryPresetKeys.highResolution]: {
    label: labels.highResolution,
    format: 'wav',
    settings: { bitResolution: 'bit24', channels: 'stereo', sampleRate: 'rate96000' },
  },
  [factoryPresetKeys.basicMono]: {
    label: labels.basicMono,
    format: 'wav',
    settings: { bitResolution: 'bit16', channels: 'mono', sampleRate: 'rate44100' },
  },
}

const videoPreset: FileExportPreset = {
  label: labels.defaultVideo,
  format: 'mp4',
  settings: { frameRate: 'fps30', dimensions: 'res1080', quality: 'medium' },
}

export function createFileExportPresetEditor(projectHasVisual: boolean): FileExportPresetEditor {
  const { defaultPreset, defaultVideo } = factoryPresetKeys
  return new PresetEditor(
    projectHasVisual ? { ...factoryPresets, [defaultVideo]: videoPreset } : factoryPresets,
    projectHasVisual ? defaultVideo : defaultPreset,
    StaticSettings.fileExportPresetStoreFileName,
    'defaultFileExportPresetId',
  )
}

/** Whether the details are exactly those of the preset. */
export function isFileExportPresetSet(
  presets: FileExportPresetEditor,
  id: string,
  { format, settings }: PresetDetails,
): boolean {
  const preset = presets.getPreset(id)
  if (preset?.format !== format) return false
  const names = Object.keys({ ...preset.settings, ...settings })
  return names.every(name => preset.settings?.[name] === settings?.[name])
}
