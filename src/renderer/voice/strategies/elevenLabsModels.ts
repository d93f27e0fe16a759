import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import { palette } from '../../resources/palette'
import { strings } from '../../resources/strings'
import { createBaseElevenlabsStrategy } from './createBaseElevenlabsStrategy'
import type { TtsProviderStrategy } from './TtsProviderStrategy'
import { type BooleanField, type NumericField, toSliderColors, type VoiceOptionsSchema } from './voiceOptions'

const { generateAudioEditLabels: labels, generateAudioEditVoiceOptionsTooltips: tooltips } =
  strings.generateAudio
const colors = palette.createPanel.generateAudioVoiceOptionsEditor

const createSlider = (
  name: keyof typeof tooltips,
  defaultValue: number,
  color: { start: string; end: string },
): NumericField => ({
  label: labels[name],
  type: 'numeric',
  min: 0,
  max: 1,
  precision: 2,
  default: defaultValue,
  tooltip: tooltips[name],
  ...toSliderColors(color),
})

const speed = { ...createSlider('speed', 1, colors.numericSliderBlue), min: 0.7, max: 1.2 }
const stability = createSlider('stability', 0.5, colors.numericSliderOrange)
const similarity_boost = createSlider('similarity', 0.75, colors.numericSliderViolet)
const style = createSlider('styleExaggeration', 0, colors.numericSliderYellow)
const use_speaker_boost: BooleanField = {
  label: labels.speakerBoost,
  type: 'boolean',
  default: true,
  tooltip: tooltips.speakerBoost,
}

const schemas: Record<string, VoiceOptionsSchema> = {
  elevenMultilingualV2: { speed, stability, similarity_boost, style, use_speaker_boost },
  elevenTurboV25: { speed, stability, similarity_boost, use_speaker_boost },
  elevenFlashV25: { speed, stability, similarity_boost },
  elevenV3: { stability: { ...stability, step: 0.5, precision: 1 } },
  elevenV4: { stability, similarity_boost },
  elevenV4Turbo: { stability, similarity_boost },
}

const strategies = new Map(
  Object.entries(schemas).map(([modelId, schema]) => [
    modelId,
    createBaseElevenlabsStrategy({ modelId, buildOptionsSchema: () => schema }),
  ]),
)

export const getElevenlabsStrategy = (model: string): TtsProviderStrategy | undefined => strategies.get(model)

export const defaultElevenLabsModel = () =>
  channelFeatures.enableElevenlabsV4Turbo ? 'elevenV4Turbo' : 'elevenFlashV25'

/** Of every configuration that is built without naming one. */
export const getElevenLabsModelForGeneration = (): string =>
  channelFeatures.enableDebugMode ? Settings.testElevenLabsTTSModel : defaultElevenLabsModel()
