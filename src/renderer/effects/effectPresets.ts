import {
  type EffectTable,
  effects,
  effectParameters as names,
  parameterStringValues as texts,
} from '../../engine/effects'
import { presetLabels } from '../resources/effectLabels'

/** Parameter values as the engine's texts. They are applied in their order. */
export type ParameterTexts = Record<string, string>

export interface EffectPreset {
  id: string
  name: string
  values: ParameterTexts
  /** The plug-in's file, in presets of the user. */
  vstPath?: string
  /** The plug-in's whole state, in place of values. */
  vst3MemoryString?: string
}

const { mode, processing, outputGain, frequencyFocus, humBuzzControl, diff, intense, amount } = names
const { breathControl, emphasis, autoGain, processingType, quality, shape, useMidFilter } = names

function denoise(id: string, name: string, strength: string, removesHum: boolean): EffectPreset {
  const values = {
    [processing]: strength,
    [outputGain]: '0',
    [humBuzzControl]: removesHum ? texts.enabled : texts.disabled,
    [frequencyFocus]: texts.allFreq,
  }
  return { id, name, values }
}

const denoiseByAmount = (id: string, name: string, strength: string): EffectPreset => ({
  id,
  name,
  values: { [amount]: strength },
})

function deEss(id: string, name: string, strength: string, modeText: string, isIntense: boolean) {
  const values = {
    [processing]: strength,
    [mode]: modeText,
    [outputGain]: '0',
    [intense]: isIntense ? texts.on : texts.off,
    [diff]: texts.disabled,
  }
  return { id, name, values }
}

function level(id: string, name: string, strength: string, modeText: string, sparesBreaths: boolean) {
  const values = {
    [processing]: strength,
    [mode]: modeText,
    [outputGain]: '0',
    [emphasis]: texts.disabled,
    [breathControl]: sparesBreaths ? texts.enabled : texts.disabled,
  }
  return { id, name, values }
}

function dereverb(id: string, name: string, strength: string): EffectPreset {
  const values = {
    [processing]: strength,
    [frequencyFocus]: texts.allFreq,
    [autoGain]: texts.enabled,
    [outputGain]: '10',
  }
  return { id, name, values }
}

function removePlosives(id: string, name: string, strength: string, modeText: string): EffectPreset {
  const values = {
    [processing]: strength,
    [mode]: modeText,
    [outputGain]: '0',
    [diff]: texts.disabled,
  }
  return { id, name, values }
}

function declip(id: string, name: string, gain: string): EffectPreset {
  const values = {
    [processingType]: texts.type1,
    [outputGain]: gain,
    [quality]: texts.standardQuality,
  }
  return { id, name, values }
}

/** The gain of a high pass doesn't matter. */
type Band = readonly [type: string, frequency: string, q: string, gain?: string]

function equalize(id: string, name: string, ...bands: Band[]): EffectPreset {
  const bandValues = bands.flatMap(([type, frequency, q, gain = '3'], band) => [
    [`Type ${band}`, type],
    [`Frequency ${band}`, frequency],
    [`Q ${band}`, q],
    [`Gain ${band}`, gain],
  ])
  const values = {
    ...Object.fromEntries(bandValues),
    [outputGain]: '0',
    [shape]: '0',
    [processing]: '40',
    [useMidFilter]: texts.enabled,
  }
  return { id, name, values }
}

const noiseLabels = presetLabels[effects.noiseRemover]
const amountLabels = presetLabels[effects.dfnNoiseRemoval]
const deEsserLabels = presetLabels[effects.deEsser]
const levelerLabels = presetLabels[effects.voiceLeveler]
const reverbLabels = presetLabels[effects.reverbRemover]
const plosiveLabels = presetLabels[effects.plosiveRemover]
const deClipperLabels = presetLabels[effects.deClipper]
const equalizerLabels = presetLabels[effects.voiceEQ]
const { highPass, lowShelf, peak, highShelf } = texts

// The levelers call their mode "Normal", but their presets have always said "Normal Mode".
const levelerPresets = [
  level('2b1f986c-9a80-4c29-aa04-6ed3502e3751', levelerLabels.default, '40', texts.normalMode, true),
  level('b1d6a307-6d60-490f-83ca-973870f64d8f', levelerLabels.natural, '30', texts.normalMode, false),
  level('4e09ee00-2a6e-48f9-a3ae-4166d44f8569', levelerLabels.pronounced, '60', texts.tight, true),
]

// Two presets are the same in both equalizers.
const addAir = equalize(
  'c05f19f5-f1b5-451e-80a7-41c08ee44eeb',
  equalizerLabels.addAir,
  [highPass, '69', '0.76'],
  [peak, '306', '1.29', '-4.33'],
  [peak, '864', '0.71', '-3.3'],
  [peak, '1550', '3.15', '-5.33'],
  [highShelf, '4980', '0.71', '16'],
)
const improveMaleVoice = (id: string) =>
  equalize(
    id,
    equalizerLabels.improveMaleVoice,
    [highPass, '75', '0.81'],
    [peak, '719', '1.86', '-10'],
    [peak, '1242', '1.9', '-5'],
    [peak, '3520', '4.2', '-12'],
    [highShelf, '3290', '0.3', '13'],
  )

/**
 * The presets that come with each effect; its first is its default. Projects, effect chains and the user's settings
 * name them by their ids, so no id may change. Two effects can share an id.
 */
export const effectPresets: EffectTable<readonly EffectPreset[]> = {
  [effects.noiseRemover]: [
    denoise('bddc0e62-1765-4bc9-aa5e-ec6fe754bdb4', noiseLabels.default, '40', false),
    denoise('1f6881e5-4c4c-4144-ba6b-38b22268d86f', noiseLabels.fanNoise, '60', false),
    denoise('e66ee31b-62a2-4eab-835d-2fa7ef20d7ad', noiseLabels.removeHumBuzz, '50', true),
  ],
  [effects.dfnNoiseRemoval]: [
    denoiseByAmount('b8e1f9d8-4c8d-4b3b-9b8c-2b4c3a1e3b4a', amountLabels.default, '80'),
    denoiseByAmount('6d6b6e9f-5a7c-4a4e-8c6b-3a1e3b4a2b4c', amountLabels.low, '10'),
    denoiseByAmount('3b4a2b4c-1e3b-4a2b-8c6b-6d6b6e9f5a7c', amountLabels.medium, '40'),
    denoiseByAmount('2b4c3a1e-3b4a-1e3b-9b8c-8d4c8d4b8e1f', amountLabels.high, '100'),
  ],
  [effects.deEsser]: [
    deEss('3b25b8ad-acb6-43cf-96fc-5535c37589e1', deEsserLabels.default, '40', texts.normalMode, false),
    deEss('5f73ad6f-5c38-42c5-8253-0a1e22489b0a', deEsserLabels.broad, '50', texts.broadMode, false),
    deEss('fb6a64c7-cd77-4a3a-80e4-c399e8f27004', deEsserLabels.intense, '60', texts.normalMode, true),
  ],
  [effects.voiceLeveler]: levelerPresets,
  [effects.fenraVoiceLeveler]: levelerPresets,
  [effects.reverbRemover]: [
    dereverb('0550f3b8-e925-49b6-9866-2dc547a2a60d', reverbLabels.default, '40'),
    dereverb('d3d40daf-f9c1-410b-a93f-bc98e0bfb670', reverbLabels.boxyOffice, '50'),
    dereverb('36e34f69-8334-42c9-ae83-19dd46224cb8', reverbLabels.bigRoom, '60'),
  ],
  [effects.plosiveRemover]: [
    removePlosives('063847b7-28f3-4f13-bbde-af2f58d4d7da', plosiveLabels.default, '40', texts.normalMode),
    removePlosives(
      'c7cde8a5-ad41-45ac-8db0-66cbd6e967bf',
      plosiveLabels.loudPlosives,
      '50',
      texts.extremeMode,
    ),
    removePlosives(
      '46dddea9-6009-4be9-8832-a952e603b8c3',
      plosiveLabels.softerPlosives,
      '30',
      texts.normalMode,
    ),
  ],
  [effects.deClipper]: [
    declip('861fb5d8-f3b1-464f-81b5-5bcfc6ee34bb', deClipperLabels.default, '0'),
    declip('a858d98a-e3d1-469b-8bdc-45c6df34fddf', deClipperLabels.extreme, '-16'),
    declip('ecfe6977-fc06-4d8d-8e7c-3aadd03dbb4a', deClipperLabels.slightDistortion, '-8'),
  ],
  [effects.voiceEQ]: [
    addAir,
    equalize(
      '458cf19d-3437-47e8-980b-3e737f2b6a95',
      equalizerLabels.addBody,
      [lowShelf, '306', '0.71', '14'],
      [peak, '563', '0.71', '8.2'],
      [peak, '1060', '0.71', '-10.14'],
      [peak, '1910', '0.61', '6'],
      [highShelf, '3210', '0.71', '9.6'],
    ),
    equalize(
      '60d3a92f-7ba5-46a2-b1f7-1410b7b8149f',
      equalizerLabels.addClarityMuddy,
      [highPass, '40', '0.67'],
      [peak, '293', '0.45', '-12'],
      [peak, '1350', '1.1', '-8'],
      [peak, '1890', '0.49', '8.1'],
      [highShelf, '2130', '0.69', '12'],
    ),
    equalize(
      'de066da2-33cb-4121-b7c9-520d7aecf202',
      equalizerLabels.addClarityNatural,
      [highPass, '61', '0.71'],
      [peak, '142', '1.4', '8.4'],
      [peak, '415', '1.4', '-8.24'],
      [peak, '1360', '1.3', '-13.57'],
      [highShelf, '4780', '0.45', '14'],
    ),
    equalize(
      'bcb682ec-9cab-43ff-9900-4db42adc8139',
      equalizerLabels.addClarityThin,
      [highPass, '59', '0.67'],
      [peak, '203', '0.38', '13'],
      [peak, '1010', '1.58', '-9.4'],
      [peak, '3740', '0.57', '-5.1'],
      [highShelf, '4130', '1.1', '15'],
    ),
    equalize(
      'caaa072e-97c1-4964-a54c-5f0008dec41c',
      equalizerLabels.improveFemaleVoice,
      [highPass, '122', '0.81'],
      [peak, '660', '1.86', '-10'],
      [peak, '3542', '1.9', '-9'],
      [peak, '4780', '4.9', '-15'],
      [highShelf, '3290', '0.3', '15'],
    ),
    improveMaleVoice('0f1ac74e-a528-49c9-a134-d98bea3723ca'),
  ],
  [effects.fenraEQ]: [
    addAir,
    equalize(
      '458cf19d-3437-47e8-980b-3e737f2b6a95',
      equalizerLabels.addBody,
      [lowShelf, '306', '0.71', '14'],
      [peak, '563', '0.71', '8.2'],
      [peak, '1060', '0.71', '-10.14'],
      [peak, '1550', '2.29', '-6.33'],
      [highShelf, '4980', '0.71', '13'],
    ),
    equalize(
      '7f77cd36-4eaf-427f-bdce-c7d8e0e50851',
      equalizerLabels.addClarityMuddy,
      [highPass, '110', '0.81'],
      [peak, '428', '1.26', '-15'],
      [peak, '3790', '1.63', '5'],
      [peak, '11500', '1.69', '5'],
      [highShelf, '10400', '0.71', '0'],
    ),
    equalize(
      '56ae6e5a-7cd9-4a02-ba15-3c10fa3868e8',
      equalizerLabels.addClarityNatural,
      [highPass, '85', '0.81'],
      [peak, '237', '2.95', '-4.34'],
      [peak, '3420', '1.03', '5.94'],
      [peak, '9400', '2.17', '5.35'],
      [highShelf, '10400', '0.71', '0'],
    ),
    equalize(
      'd9889db3-4891-43d9-8ec8-e88a2ddfba13',
      equalizerLabels.addClarityThin,
      [highPass, '77', '0.81'],
      [peak, '148', '1.26', '5'],
      [peak, '2790', '1.52', '9'],
      [peak, '7500', '2', '5'],
      [highShelf, '10400', '0.71', '0'],
    ),
    equalize(
      'a8ee87eb-04f3-4d8c-96eb-6a55dc34fdd3',
      equalizerLabels.improveFemaleVoice,
      [highPass, '110', '0.98'],
      [peak, '305', '3.16', '-8'],
      [peak, '810', '1.79', '-5'],
      [peak, '4480', '3.95', '-12'],
      [highShelf, '3230', '0.3', '13'],
    ),
    improveMaleVoice('b0e9ead8-66a7-4edb-b81e-88b1f82cc71c'),
  ],
}
