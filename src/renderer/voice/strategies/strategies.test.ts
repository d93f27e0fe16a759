import { expect, test } from 'vitest'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import { microsoftStrategy, setStylesForVoice } from './microsoftStrategy'
import { getOutputFormatForTtsProvider, ttsOutputFormatOptions } from './outputQualities'
import {
  buildConfigWithOptions,
  convertStoredToRuntimeConfig,
  createStrategyForProvider,
  getVoiceOptionsWithDefaults,
} from './strategySelection'

test('a request holds the model’s options, and the format and language of the generation', () => {
  const flash = createStrategyForProvider('elevenlabs', 'elevenFlashV25')
  const config = flash.buildConfig({ id: 'v' }, 'en', { speed: 7, style: 0.3, output_format: 'pcm_44100' })
  expect(JSON.stringify(flash.buildRequest('Hi', config))).toBe(
    '{"provider":"elevenLabs","text":"Hi","voiceId":"v","languageCode":"en","voiceOptions":{"speed":7,' +
      '"stability":0.5,"similarity_boost":0.75,"ttsModel":"elevenFlashV25","output_format":"mp3_44100_96"}}',
  )
  const low = flash.applyGenerationSettings(config, {
    outputFormat: ttsOutputFormatOptions.low,
    language: 'de',
  })
  expect(flash.buildRequest('Hi', low).languageCode).toBe('de')
  expect(flash.getOutputProperties(low)).toEqual({ audioCodec: 'mp3', sampleRate: 22_050 })
  const wav = flash.applyGenerationSettings(config, {
    outputFormat: { microsoft: '', elevenlabs: 'wav_8000' },
  })
  expect(() => flash.buildRequest('Hi', wav)).toThrow('Unsupported output format: wav_8000')
})

test('a stored configuration gets today’s options and loses its format', () => {
  const params = { voiceId: 'v', settings: { speed: 2, old: 1, outputFormat: 'Raw44100Hz16BitMonoPcm' } }
  const stored = { provider: 'microsoft', model: 'x', params } as const
  const converted = convertStoredToRuntimeConfig(stored)
  expect(converted).toEqual({
    provider: 'microsoft',
    params: { voiceId: 'v', settings: { style: 'Default', speed: 2, pitch: 1 } },
  })
  expect(getOutputFormatForTtsProvider(stored)).toBe(ttsOutputFormatOptions.ultra)
  expect(getOutputFormatForTtsProvider(converted)).toBe(ttsOutputFormatOptions.medium)
  expect(() => microsoftStrategy.fromStoredConfig({ provider: 'elevenlabs' })).toThrow('Invalid provider')
  expect(() => convertStoredToRuntimeConfig({ provider: 'elevenlabs', model: 'x' })).toThrow('Unsupported')
})

test.each([
  [false, false, 'elevenFlashV25'],
  [true, false, 'elevenV4Turbo'],
  [true, true, 'elevenV3'],
])(
  'with the newer model %s and debug mode %s, the model is %s',
  (enableElevenlabsV4Turbo, enableDebugMode, model) => {
    Object.assign(channelFeatures, { enableElevenlabsV4Turbo, enableDebugMode })
    Settings.testElevenLabsTTSModel = 'elevenV3'
    expect(convertStoredToRuntimeConfig({ provider: 'elevenlabs' }).model).toBe(model)
  },
)

test('a voice’s first style is offered, but not put into a configuration unasked', () => {
  const voice = { id: 'v', provider: 'microsoft' } as const
  setStylesForVoice('v', ['calm', 'sad'])
  expect(getVoiceOptionsWithDefaults(voice).style).toBe('calm')
  expect(buildConfigWithOptions(voice, 'en').params.settings.style).toBe('Default')
})
