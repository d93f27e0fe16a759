// Texts of the effects panel: its captions, then the texts of each effect and of its parameters.
// Effects and parameters are keyed by the names that the engine gives them.
import { type EffectTable, entryOf } from '../../engine/effects'
import { repeatedEqStrings } from './effectLabels'

interface ParameterTexts {
  label?: string
  tooltip?: string | ((effectName: string) => string)
  subLabel?: string
  options?: Record<string, string>
}

interface EffectTexts {
  title: string
  shortTitle: string
  [parameterName: string]: string | ParameterTexts
}

/** Serve every effect that has no text of its own for the parameter. */
const common = {
  Processing: {
    label: 'Processing',
    tooltip: (effectName: string) => `Amount of ${effectName} processing`,
  },
  'Output Gain': {
    label: 'Output',
    tooltip: (effectName: string) => `Output gain after ${effectName} processing`,
    subLabel: '(db)',
  },
  'Frequency focus': {
    label: 'Focus',
    options: {
      allFrequency: 'All Frequency',
      highFrequency: 'High Frequency',
      lowFrequency: 'Low Frequency',
      hiLowFrequency: 'Hi/Low Frequency',
      midFrequency: 'Mid Frequency',
    },
  },
  Mode: { label: 'Mode' },
  Diff: { label: 'Difference', tooltip: 'Enable to listen to the removed signal' },
} satisfies Record<string, ParameterTexts>

const volumeLeveler = {
  title: 'Volume Leveler',
  shortTitle: 'Leveler',
  Mode: {
    tooltip: 'Use Normal for more natural processing, or Tight for more pronounced processing',
    options: { normal: 'Normal', tight: 'Tight' },
  },
  Emphasis: { label: 'Emphasis', tooltip: 'Apply a smooth tonal balance on the processed signal' },
  'Breath Control': { label: 'Breath Control', tooltip: 'Toggle on to ignore breaths when processing' },
}

const equalizer = {
  title: 'Equalizer',
  shortTitle: 'Equalizer',
  Shape: { label: 'Shape', tooltip: 'Tweak the EQ shape' },
  'Use Mid Filter': {
    label: 'Use Mid Filter',
    tooltip: 'Enable to allow the shape parameter to effect the mid filter',
  },
  // Not a parameter of the engine: the filter shapes that every band offers.
  type: {
    options: {
      highPass: 'High Pass',
      lowPass: 'Low Pass',
      peak: 'Peak',
      lowShelf: 'Low Shelf',
      highShelf: 'High Shelf',
    },
  },
  ...repeatedEqStrings,
}

const effects = {
  'VSTEffect-Accusonus ERA 4 Noise Remover': {
    title: 'Remove Noise',
    shortTitle: 'DeNoise',
    'Frequency focus': { tooltip: 'Apply noise removal to a selected frequency' },
    'Hum/Buzz Control': {
      label: 'Remove Hum/Buzz',
      tooltip: 'Enable/Disable removal of persistent background buzz or hum',
    },
  },
  'VSTEffect-DFN3NoiseRemoval': {
    title: 'Remove Noise',
    shortTitle: 'DeNoise',
    Amount: { label: 'Amount', tooltip: (effectName: string) => `Amount of ${effectName} processing` },
  },
  'VSTEffect-Accusonus ERA 4 De-Esser': {
    title: 'DeEsser',
    shortTitle: 'DeEsser',
    Mode: {
      tooltip: 'Adjust mode to focus sibilance reduction',
      options: { narrow: 'Narrow', normal: 'Normal', broad: 'Broad' },
    },
    Intense: { label: 'Intense', tooltip: 'Enable to increase processing intensity' },
  },
  VoiceLeveler: volumeLeveler,
  'VSTEffect-Accusonus ERA 4 Voice Leveler': volumeLeveler,
  'VSTEffect-Accusonus ERA 4 Reverb Remover': {
    title: 'Remove Reverb',
    shortTitle: 'DeReverb',
    'Frequency focus': { tooltip: 'Focus Remove Reverb on specific frequencies' },
    'Auto Gain': {
      label: 'Auto',
      tooltip: 'Automatically optimize output level after Remove Reverb',
      subLabel: '(Makeup Gain)',
    },
  },
  'VSTEffect-Accusonus ERA 4 Plosive Remover': {
    title: 'Remove Plosives',
    shortTitle: 'DePlosive',
    Mode: {
      tooltip: 'Adjust mode to fine tune processing. Use extreme only for severe plosives',
      options: { normal: 'Normal', extreme: 'Extreme' },
    },
  },
  'VSTEffect-Accusonus ERA 4 De-Clipper': {
    title: 'DeClipper',
    shortTitle: 'DeClipper',
    'Processing Type': {
      label: 'Type',
      tooltip: 'Choose between DeClipper processing types',
      options: { type1: 'Type 1', type2: 'Type 2' },
    },
    Quality: {
      label: 'Quality',
      tooltip:
        'Standard quality will usually get great results. High quality will require more processing power but may be needed in demanding cases',
      options: { standard: 'Standard', high: 'High' },
    },
    'Output Gain': { subLabel: '(Lower until signal improves)' },
  },
  'VSTEffect-Accusonus ERA 4 Voice EQ': equalizer,
  MultiBandEqualizer: equalizer,
  // Any plug-in of the user's
  Custom: { title: 'Custom Effect', shortTitle: 'Custom' },
} satisfies EffectTable<EffectTexts> & { Custom: EffectTexts }

export const propertiesPanelStrings = {
  effectBinDefaultTitle: 'Effects',
  effectTrayHeader: 'FX',
  outputTrayHeader: 'Output',
  footerText: 'Properties',
  removeEffectButtonText: 'Remove Effect',
  presetLabel: 'Preset',
  disabledSliderTooltip: 'Increase Processing to enable control',
  common,
  ...effects,
}

const commonByName: Record<string, ParameterTexts | undefined> = common

type TextName = 'label' | 'tooltip' | 'subLabel'

/** The effect's own text for a parameter, else the common one. A missing text is an error unless it may be missing. */
export function getEffectString(
  effectId: string,
  parameterName: string,
  textName: TextName,
  isRequired?: true,
): string
export function getEffectString(
  effectId: string,
  parameterName: string,
  textName: TextName,
  isRequired: boolean,
): string | undefined
export function getEffectString(
  effectId: string,
  parameterName: string,
  textName: TextName,
  isRequired = true,
): string | undefined {
  const effect = entryOf<EffectTexts>(effects, effectId)
  const own = effect?.[parameterName]
  const text =
    (typeof own === 'object' ? own[textName] : undefined) ?? commonByName[parameterName]?.[textName]
  if (typeof text === 'function') return effect ? text(effect.title) : effectId
  if (text === undefined && isRequired) {
    throw new Error(`No string defined for ${effectId}, ${parameterName}, ${textName}`)
  }
  return text
}
