// The rows of the edit-settings dropdown, and what choosing one does.
import type { DropdownOption } from '../../chrome/controls/dropdown/Dropdown'
import { isSyncSettingsPresetSet, type SyncPresets } from '../../export/kelvista/options/syncPresets'
import {
  deletePreset,
  type KelvistaExportState,
  savePreset,
  setPreset,
  updateEditLockedTracks,
  updateSyncEditPointBehavior,
  updateSyncMagicMerge,
} from '../../export/kelvista/options/useKelvistaExportStore'
import { strings } from '../../resources/strings'
import { askForPresetName, confirmDeletingPreset } from '../controls/presetChoices'

const texts = strings.exportKelvista
const presetTexts = strings.presetControl

const listUserPresets = (presets: SyncPresets) => presets.getPresetsForIds(presets.getUserPresetIds())
const header = (id: string, label: string) => ({ id, label, headerStyle: 'plain', isSectionStart: true })

export function listEditSettings(
  presets: SyncPresets,
  state: KelvistaExportState,
  editLockedTracksAvailable: boolean,
): DropdownOption[] {
  const { selectedPresetId } = state
  const userPresets = listUserPresets(presets).map(({ id, label }) => ({
    id,
    label,
    isSelected: id === selectedPresetId,
  }))
  return [
    header('presets-header', texts.settingsDropdown.presets.presets),
    ...presets
      .getPresetsForIds(presets.getFactoryPresetIds())
      .map(({ id, label }) => ({ id, label, isSelected: isSyncSettingsPresetSet(presets, id, state) })),
    header('user-presets-header', presetTexts.userPresets),
    {
      id: 'user-presets',
      label: presetTexts.userPresets,
      subOptions: userPresets,
      disabled: userPresets.length === 0,
    },
    { id: 'save-preset', label: presetTexts.save },
    { id: 'set-default-preset', label: presetTexts.setDefault },
    { id: 'delete-preset', label: presetTexts.delete, disabled: !presets.isUserPreset(selectedPresetId) },
    header('settings-header', texts.settingsDropdown.presets.settings),
    {
      id: 'auto-stitch',
      label: texts.autoStitch,
      isSelected: state.syncEditPointBehavior === 'stitch-media',
    },
    { id: 'merge-media', label: texts.mergeMedia, isSelected: state.syncMagicMerge },
    {
      id: 'edit-locked-tracks',
      label: texts.editLockedTracks,
      isSelected: state.editLockedTracks,
      disabled: !editLockedTracksAvailable,
    },
  ]
}

export async function chooseEditSetting(
  presets: SyncPresets,
  state: KelvistaExportState,
  id: string,
): Promise<void> {
  switch (id) {
    case 'edit-locked-tracks':
      return updateEditLockedTracks(!state.editLockedTracks)
    case 'auto-stitch':
      return updateSyncEditPointBehavior(
        state.syncEditPointBehavior === 'stitch-media' ? 'separate-media' : 'stitch-media',
      )
    case 'merge-media':
      return updateSyncMagicMerge(!state.syncMagicMerge)
    case 'set-default-preset':
      return void presets.setDefaultPresetId(state.selectedPresetId)
    case 'delete-preset':
      if (await confirmDeletingPreset()) deletePreset()
      return
    case 'save-preset': {
      const answer = await askForPresetName(listUserPresets(presets))
      if (answer) savePreset(answer.name, answer.overwriteId)
      return
    }
    default:
      return setPreset(id)
  }
}
