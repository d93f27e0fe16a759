/*
 * Turns the selected effect and its presets into the props of the preset dropdown. Flags and
 * selected id are read when getEffectPresetChoices is called, so the callbacks for deleting and
 * making a default act on the preset selected at that time. Built-in effects are saved and
 * compared by their parameter values, plug-ins by their memory string.
 */
import { isFenraVST } from '../../../../engine/effects'
import { updateVstList } from '../../../editor/useProjectStore'
import type { EffectPreset } from '../../../effects/effectPresets'
import { generateId } from '../../../foundation/values/ids'
import { areClose } from '../../../foundation/values/numeric'
import type { PresetDropdownProps } from '../../controls/PresetDropdown'
import { getPluginName } from '../effectLook'
import type { SelectedEffect } from '../selectedEffect'

/** What the preset picker shows for an effect, and what its entries do. Disabled, it doesn't ask the effect. */
export function getEffectPresetChoices(effect: SelectedEffect, isDisabled = false): PresetDropdownProps {
  const { vstEditor, index, effectId } = effect
  const { presetEditor } = vstEditor
  const isPlugin = !isFenraVST(effectId)
  const selectedPresetId = isDisabled ? '' : vstEditor.getPresetIdForEffect(index)
  const selected = presetEditor.getEffectPreset(effectId, selectedPresetId)
  // A preset that can't be found leaves nothing to compare with, so the effect then counts as
  // unmodified.
  const isModified = selected.isOk() && differsFrom(selected.value, effect)
  const toEntry = ({ id, name }: EffectPreset) => ({ id, label: name })
  // Another plug-in can take the place of a plug-in, but not that of a built-in effect.
  const replacements = isPlugin ? vstEditor.getRecentEffects() : []

  // Saving is closed only to a built-in effect that counts as unmodified; a plug-in can be saved
  // at any time.
  return {
    factoryPresets: presetEditor.getEffectPresets(effectId, 'system-presets').map(toEntry),
    userPresets: presetEditor.getEffectPresets(effectId, 'user-presets').map(toEntry),
    otherPresets: replacements.map(({ vstId, name }) => ({ id: vstId, label: getPluginName(name) })),
    selectedPresetId,
    presetIsSet: !isModified,
    disableSave: !isPlugin && !isModified,
    hasSelectedEffect: !isDisabled,
    isDisabled,

    // The id can also be the vstId of a recent plug-in, as the entries of otherPresets come
    // through this callback too.
    setPresetCallback: id => vstEditor.setEffectPresets(index, effectId, id).then(updateVstList),
    async savePresetCallback(name, overwriteId) {
      const preset = capture(name, effect)
      // Asked before the old preset is removed. The replacement gets a new id, so without this it
      // would lose the place as default.
      const replacesDefault = overwriteId === presetEditor.getDefaultPresetId(effectId)
      if (overwriteId) presetEditor.removeUserPreset(effectId, overwriteId)
      presetEditor.createUserPreset(effectId, preset)
      if (replacesDefault) presetEditor.setDefaultPresetId(effectId, preset.id)
      await vstEditor.setEffectPresets(index, effectId, preset.id)
    },
    deletePresetCallback() {
      presetEditor.removeUserPreset(effectId, selectedPresetId)
      // Read after the removal, since the deleted preset may have been the default itself. Only
      // the id is set, and the effect keeps its present values.
      vstEditor.setPresetIdForEffect(index, presetEditor.getDefaultPresetId(effectId))
      updateVstList()
    },
    setPresetAsDefaultCallback: () => presetEditor.setDefaultPresetId(effectId, selectedPresetId),
  }
}

function capture(name: string, { vstEditor, index, effectId }: SelectedEffect): EffectPreset {
  const preset = { id: generateId(), name, values: {}, vstPath: vstEditor.getVstPathForEffect(effectId) }
  // A plug-in's values stay empty, and its whole state goes into the memory string.
  return isFenraVST(effectId)
    ? { ...preset, values: vstEditor.getEffectParameterValues(index) }
    : { ...preset, vst3MemoryString: vstEditor.getVST3MemoryString(index) }
}

function differsFrom(
  { values, vst3MemoryString }: EffectPreset,
  { vstEditor, index, effectId }: SelectedEffect,
) {
  // A plug-in's preset without a stored state has nothing to compare, so it never counts as
  // modified.
  if (!isFenraVST(effectId))
    return !!vst3MemoryString && vst3MemoryString !== vstEditor.getVST3MemoryString(index)
  // Both texts become normalized numbers first, so a tiny difference isn't a change. A parameter
  // that the preset leaves out is passed over.
  return Object.entries(vstEditor.getEffectParameterValues(index)).some(([name, text]) => {
    const normalize = (text: string) => vstEditor.convertStringToNormalizedValue(index, name, text)
    return values[name] !== undefined && !areClose(normalize(text), normalize(values[name]))
  })
}
