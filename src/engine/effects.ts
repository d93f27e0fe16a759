/** The vocabulary of the effects: projects and presets hold the same texts, so none of them may change. */
export const effects = {
  deEsser: 'VSTEffect-Accusonus ERA 4 De-Esser',
  noiseRemover: 'VSTEffect-Accusonus ERA 4 Noise Remover',
  deClipper: 'VSTEffect-Accusonus ERA 4 De-Clipper',
  plosiveRemover: 'VSTEffect-Accusonus ERA 4 Plosive Remover',
  reverbRemover: 'VSTEffect-Accusonus ERA 4 Reverb Remover',
  voiceEQ: 'VSTEffect-Accusonus ERA 4 Voice EQ',
  voiceLeveler: 'VSTEffect-Accusonus ERA 4 Voice Leveler',
  fenraVoiceLeveler: 'VoiceLeveler',
  dfnNoiseRemoval: 'VSTEffect-DFN3NoiseRemoval',
  fenraEQ: 'MultiBandEqualizer',
} as const

export type EffectId = (typeof effects)[keyof typeof effects]

/** An entry for each effect: a new one compiles only when every table has a place for it. */
export type EffectTable<Entry> = Readonly<Record<EffectId, Entry>>

/** Takes any id, and gives null for a plug-in that the user added: the tables don't know it. */
export function entryOf<Entry>(table: Readonly<Record<string, Entry>>, effectId: string): Entry | null {
  return Object.hasOwn(table, effectId) ? table[effectId] : null
}

/** Every plug-in's effect id begins with it; a plug-in that the user adds has its own id after it. */
export const vstPrefix = 'VSTEffect-'

export const effectParameters = {
  bypass: 'Bypass',
  frequencyFocus: 'Frequency focus',
  humBuzzControl: 'Hum/Buzz Control',
  diff: 'Diff',
  onOff: 'On/Off',
  outputGain: 'Output Gain',
  processing: 'Processing',
  intense: 'Intense',
  mode: 'Mode',
  deClip: 'De-Clip',
  processingType: 'Processing Type',
  quality: 'Quality',
  autoGain: 'Auto Gain',
  frequency0: 'Frequency 0',
  frequency1: 'Frequency 1',
  frequency2: 'Frequency 2',
  frequency3: 'Frequency 3',
  frequency4: 'Frequency 4',
  gain0: 'Gain 0',
  gain1: 'Gain 1',
  gain2: 'Gain 2',
  gain3: 'Gain 3',
  gain4: 'Gain 4',
  q0: 'Q 0',
  q1: 'Q 1',
  q2: 'Q 2',
  q3: 'Q 3',
  q4: 'Q 4',
  type0: 'Type 0',
  type1: 'Type 1',
  type2: 'Type 2',
  type3: 'Type 3',
  type4: 'Type 4',
  shape: 'Shape',
  useMidFilter: 'Use Mid Filter',
  breathControl: 'Breath Control',
  emphasis: 'Emphasis',
  amount: 'Amount',
} as const

export const parameterStringValues = {
  allFreq: 'All-freq. focus',
  hiFreq: 'Hi-freq. focus',
  lowFreq: 'Low-freq. focus',
  hiLowFreq: 'Hi/low-freq. focus',
  midFreq: 'Mid-freq. focus',
  on: 'On',
  off: 'Off',
  narrowMode: 'Narrow Mode',
  normalMode: 'Normal Mode',
  broadMode: 'Broad Mode',
  extremeMode: 'Extreme Mode',
  enabled: 'Enabled',
  disabled: 'Disabled',
  type1: 'Type 1',
  type2: 'Type 2',
  standardQuality: 'Standard',
  highQuality: 'High',
  normal: 'Normal',
  tight: 'Tight',
  lowPass: 'Low Pass',
  highPass: 'High Pass',
  lowShelf: 'Low Shelf',
  highShelf: 'High Shelf',
  peak: 'Peak',
} as const

export const vstCurrentStateVal = { Crash: 0, Hang: 1, Loading: 2, Online: 3, Missing: 4 } as const

export const ObservedStatus = {
  Unknown: 0,
  OnlineActive: 1,
  OfflineMissing: 2,
  OfflineCrashed: 3,
  OfflineTerminated: 4,
} as const
export type ObservedStatus = (typeof ObservedStatus)[keyof typeof ObservedStatus]

export const ReportedStatus = {
  Uninitialized: 0,
  Initializing: 1,
  Active: 2,
  Unresponsive: 3,
  HostCrashed: 4,
  Shutdown: 5,
} as const
export type ReportedStatus = (typeof ReportedStatus)[keyof typeof ReportedStatus]

export const ReportedWindowStatus = { Closed: 0, OpenAndPinned: 1, OpenAndUnpinned: 2 } as const

export const HealthType = { healthy: true, unhealthy: false } as const

export const AIContentLabelingPolicy = {
  DontLabel: 'dontLabel',
  LabelAsAIIfAnySourcesAreAI: 'labelAsAIIfAnySourcesAreAI',
  AlwaysLabelAsAIContent: 'alwaysLabelAsAIContent',
} as const
export type AIContentLabelingPolicy = (typeof AIContentLabelingPolicy)[keyof typeof AIContentLabelingPolicy]

/** No longer offered; older projects and effect chains may still hold it. */
export const deprecatedKlevgrandNoiseRemoverEffectName = 'VSTEffect-NVBrusfri'

/** Older data kept in a parameter whether these were on. Effects that came later don't belong here. */
export const effectsWhichWereEnabledByVSTParameter: readonly string[] = [
  effects.deEsser,
  effects.noiseRemover,
  effects.deClipper,
  effects.plosiveRemover,
  effects.reverbRemover,
  effects.voiceEQ,
  effects.voiceLeveler,
  effects.dfnNoiseRemoval,
]

/** One of the catalog's effects, the engine's own included; every other id is a plug-in that the user added. */
export function isFenraVST(effectId: string): effectId is EffectId {
  return Object.values<string>(effects).includes(effectId)
}

export function isFenraEffect(effectId: string): boolean {
  return effectId === effects.fenraEQ || effectId === effects.fenraVoiceLeveler
}
