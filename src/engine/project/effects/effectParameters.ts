import {
  type EffectTable,
  effects,
  entryOf,
  effectParameters as names,
  parameterStringValues as texts,
} from '../../effects'

/** How one parameter turns its normalised value, 0 to 1, into text and back. */
export interface EffectParameter {
  readonly name: string
  readonly initialValue: number
  /** 0 for a parameter that moves freely. */
  readonly stepCount: number
  toText(value: number): string
  /** Null for a text that says nothing to this parameter. */
  fromText(text: string): number | null
}

const percent = (name: string, initial: string) => numberBetween(name, 0, 100, initial)
const decibels = (name: string, initial: string) => numberBetween(name, -24, 24, initial)
const disabledOrEnabled = (name: string, initial: string) =>
  choiceOf(name, [texts.disabled, texts.enabled], initial)
const focus = choiceOf(
  names.frequencyFocus,
  [texts.allFreq, texts.hiFreq, texts.lowFreq, texts.hiLowFreq, texts.midFreq],
  texts.allFreq,
)
const onOff = choiceOf(names.onOff, [texts.off, texts.on], texts.on)
const processing = percent(names.processing, '40')
const outputGain = decibels(names.outputGain, '0')

const leveler = [
  processing,
  choiceOf(names.mode, [texts.normal, texts.tight], texts.normal),
  outputGain,
  disabledOrEnabled(names.emphasis, texts.disabled),
  disabledOrEnabled(names.breathControl, texts.enabled),
]

const equalizer = [
  processing,
  outputGain,
  numberBetween(names.shape, -100, 100, '0'),
  disabledOrEnabled(names.useMidFilter, texts.enabled),
  ...equalizerBand(0, texts.highPass, '80'),
  ...equalizerBand(1, texts.peak, '300'),
  ...equalizerBand(2, texts.peak, '1000'),
  ...equalizerBand(3, texts.peak, '3000'),
  ...equalizerBand(4, texts.highShelf, '5000'),
]

const parametersByEffect: EffectTable<readonly EffectParameter[]> = {
  [effects.noiseRemover]: [
    processing,
    outputGain,
    disabledOrEnabled(names.humBuzzControl, texts.disabled),
    focus,
    onOff,
  ],
  [effects.dfnNoiseRemoval]: [percent(names.amount, '80'), choiceOf(names.bypass, ['off', 'on'], 'off')],
  [effects.deEsser]: [
    processing,
    choiceOf(names.mode, [texts.narrowMode, texts.normalMode, texts.broadMode], texts.normalMode),
    outputGain,
    choiceOf(names.intense, [texts.off, texts.on], texts.off),
    disabledOrEnabled(names.diff, texts.disabled),
    onOff,
  ],
  [effects.voiceLeveler]: [...leveler, onOff],
  [effects.fenraVoiceLeveler]: leveler,
  [effects.reverbRemover]: [
    processing,
    focus,
    disabledOrEnabled(names.autoGain, texts.enabled),
    outputGain,
    onOff,
  ],
  [effects.plosiveRemover]: [
    processing,
    choiceOf(names.mode, [texts.normalMode, texts.extremeMode], texts.normalMode),
    outputGain,
    disabledOrEnabled(names.diff, texts.disabled),
    onOff,
  ],
  [effects.deClipper]: [
    percent(names.deClip, '50'),
    choiceOf(names.processingType, [texts.type1, texts.type2], texts.type1),
    outputGain,
    choiceOf(names.quality, [texts.standardQuality, texts.highQuality], texts.standardQuality),
    onOff,
  ],
  [effects.voiceEQ]: [...equalizer, onOff],
  [effects.fenraEQ]: equalizer,
}

/** None for a plug-in that the user added: only the plug-in itself knows them. */
export function parametersOf(effectId: string): readonly EffectParameter[] {
  return entryOf(parametersByEffect, effectId) ?? []
}

function equalizerBand(band: 0 | 1 | 2 | 3 | 4, type: string, frequency: string): EffectParameter[] {
  const types = [texts.highPass, texts.lowShelf, texts.peak, texts.highShelf, texts.lowPass]
  return [
    choiceOf(names[`type${band}`], types, type),
    numberOnScale(names[`frequency${band}`], 20, 20_000, frequency),
    numberOnScale(names[`q${band}`], 0.1, 10, '0.71'),
    decibels(names[`gain${band}`], '0'),
  ]
}

function numberBetween(name: string, lowest: number, highest: number, initial: string): EffectParameter {
  return numberParameter(
    name,
    initial,
    value => lowest + value * (highest - lowest),
    number => (number - lowest) / (highest - lowest),
  )
}

/** Equal steps multiply: what the ear takes for the same distance is the same distance. */
function numberOnScale(name: string, lowest: number, highest: number, initial: string): EffectParameter {
  const width = Math.log(highest / lowest)
  return numberParameter(
    name,
    initial,
    value => lowest * Math.exp(value * width),
    number => (number > 0 ? Math.log(number / lowest) / width : 0),
  )
}

function numberParameter(
  name: string,
  initial: string,
  toNumber: (value: number) => number,
  toValue: (number: number) => number,
): EffectParameter {
  const fromText = (text: string) => {
    const number = Number.parseFloat(text)
    return Number.isNaN(number) ? null : Math.min(1, Math.max(0, toValue(number)))
  }
  return {
    name,
    initialValue: fromText(initial)!,
    stepCount: 0,
    toText: value => String(Math.round(toNumber(value) * 1000) / 1000 + 0),
    fromText,
  }
}

function choiceOf(name: string, options: readonly string[], initial: string): EffectParameter {
  const last = options.length - 1
  const fromText = (text: string) => {
    const wanted = text.toLowerCase()
    const exact = options.findIndex(option => option.toLowerCase() === wanted)
    // The levelers' presets say "Normal Mode" where the levelers themselves say "Normal".
    const index =
      exact >= 0 ? exact : options.findIndex(option => wanted.startsWith(`${option.toLowerCase()} `))
    return index < 0 ? null : index / last
  }
  return {
    name,
    initialValue: fromText(initial)!,
    stepCount: last,
    toText: value => options[Math.round(value * last)],
    fromText,
  }
}
