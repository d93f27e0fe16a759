import { PresetEditor } from '../../../foundation/settings/PresetEditor'
import { StaticSettings } from '../../../foundation/system/persistentStore'
import { strings } from '../../../resources/strings'
import type { EditPointBehavior } from './KelvistaSyncOptions'

/** How the video editor applies our edits to its timeline. */
export interface EditSettings {
  readonly editLockedTracks: boolean
  readonly syncEditPointBehavior: EditPointBehavior
  readonly syncMagicMerge: boolean
}

export type SyncSettingsPreset = EditSettings & { readonly label: string }
export type SyncPresets = PresetEditor<SyncSettingsPreset>

const labels = strings.exportKelvista.settingsDropdown.presets
export const defaultPresetId = 'default-preset'

export const defaultEditSettings: EditSettings = {
  editLockedTracks: false,
  syncEditPointBehavior: 'stitch-media',
  syncMagicMerge: true,
}

const factoryPresets: Record<string, SyncSettingsPreset> = {
  [defaultPresetId]: { label: labels.defaultPreset, ...defaultEditSettings },
  'advanced-editing': {
    label: labels.advancedEditing,
    editLockedTracks: false,
    syncEditPointBehavior: 'separate-media',
    syncMagicMerge: false,
  },
}

export const createSyncSettingsPresetEditor = (): SyncPresets =>
  new PresetEditor(
    factoryPresets,
    defaultPresetId,
    StaticSettings.syncSettingsPresetsFileName,
    'defaultSyncSettingsPresetId',
  )

export const pickEditSettings = ({
  editLockedTracks,
  syncEditPointBehavior,
  syncMagicMerge,
}: EditSettings): EditSettings => ({ editLockedTracks, syncEditPointBehavior, syncMagicMerge })

/** Whether the settings are exactly those of the preset. */
export function isSyncSettingsPresetSet(presets: SyncPresets, id: string, settings: EditSettings): boolean {
  const preset = presets.getPreset(id)
  return (
    preset?.editLockedTracks === settings.editLockedTracks &&
    preset.syncEditPointBehavior === settings.syncEditPointBehavior &&
    preset.syncMagicMerge === settings.syncMagicMerge
  )
}
