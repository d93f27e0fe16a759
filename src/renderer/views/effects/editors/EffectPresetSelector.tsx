/*
 * Renders the labelled preset dropdown for the selected effect. The entries and callbacks are
 * worked out anew on each render, and while disabled is set they are built without asking the
 * effect which preset it has.
 */
import { memo } from 'react'
import { useProjectStore } from '../../../editor/useProjectStore'
import { propertiesPanelStrings } from '../../../resources/effectTexts'
import { PresetDropdown } from '../../controls/PresetDropdown'
import { getSelectedEffect } from '../selectedEffect'
import styles from './editors.module.css'
import { getEffectPresetChoices } from './effectPresetChoices'

export const EffectPresetSelector = memo(function EffectPresetSelector({ disabled }: { disabled: boolean }) {
  // After every change: neither the preset's id nor a plug-in's state stands in the store.
  const effect = getSelectedEffect(useProjectStore())
  return (
    <div className={styles.presetRow}>
      {propertiesPanelStrings.presetLabel}
      <PresetDropdown {...getEffectPresetChoices(effect, disabled)} width={176} />
    </div>
  )
})
