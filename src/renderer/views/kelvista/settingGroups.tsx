// The dropdowns that the export options and the sync panel share, each under its title.
import { type ReactNode, useId } from 'react'
import { DropdownList, type DropdownListProps } from '../../chrome/controls/dropdown/Dropdown'
import type { CaptionsType } from '../../export/kelvista/options/KelvistaSyncOptions'
import { isSyncSettingsPresetSet } from '../../export/kelvista/options/syncPresets'
import {
  updateCaptioning,
  useKelvistaExportStore,
} from '../../export/kelvista/options/useKelvistaExportStore'
import { strings } from '../../resources/strings'
import { chooseEditSetting, listEditSettings } from './editSettingsChoices'
import styles from './kelvistaOptions.module.css'
import { CaptionsPicture, EditsPicture } from './kelvistaPictures'

interface GroupProps extends Pick<DropdownListProps, 'width' | 'openWidth' | 'isDisabled'> {
  title: string
}

export function SettingGroup({
  title,
  picture,
  ...list
}: GroupProps & DropdownListProps & { picture: ReactNode }) {
  const titleId = useId()
  return (
    <div>
      <div id={titleId} className={styles.groupTitle} data-disabled={list.isDisabled || undefined}>
        {picture}
        {title}
      </div>
      {/* Upwards: the groups stand near the window's lower edge. */}
      <DropdownList
        aria-labelledby={titleId}
        alignment="bottom-left"
        topGap={-38}
        openWidth={221}
        {...list}
      />
    </div>
  )
}

export function KelvistaEditSettingsDropdown({
  editLockedTracksAvailable,
  ...group
}: GroupProps & { editLockedTracksAvailable: boolean }) {
  const state = useKelvistaExportStore()
  const { syncPresets: presets, selectedPresetId } = state
  if (!presets) return null
  return (
    <SettingGroup
      {...group}
      picture={<EditsPicture />}
      options={listEditSettings(presets, state, editLockedTracksAvailable)}
      selectedTitle={presets.getPreset(selectedPresetId)?.label}
      italicizeSelection={!isSyncSettingsPresetSet(presets, selectedPresetId, state)}
      onChange={id => chooseEditSetting(presets, state, id)}
      onSelectShouldClose={id => id !== 'user-presets'}
    />
  )
}

const { noCaptions, defaultCaptions, dynamicCaptions } = strings.exportKelvista
const captionLabels: Record<CaptionsType, string> = {
  syncNoCaptions: noCaptions,
  syncDefaultCaptions: defaultCaptions,
  syncDynamicCaptions: dynamicCaptions,
}

export function CaptionsDropdown({ types, ...group }: GroupProps & { types: readonly CaptionsType[] }) {
  const chosen = useKelvistaExportStore(state => state.captionsType)
  return (
    <SettingGroup
      {...group}
      picture={<CaptionsPicture />}
      options={types.map(id => ({ id, label: captionLabels[id], isSelected: id === chosen }))}
      onChange={id => updateCaptioning(id as CaptionsType)}
    />
  )
}
