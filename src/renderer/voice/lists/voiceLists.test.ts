import { afterAll, beforeEach, expect, test } from 'vitest'
import { onSignIn, onSignOut } from '../../foundation/cloud/signIn/useSigninStore'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { translationLanguageCodes } from '../../resources/languages'
import { getStylesForVoice } from '../strategies/microsoftStrategy'
import { buildConfigWithOptions } from '../strategies/strategySelection'
import { startVoiceServices } from '../testing/startVoiceServices'
import {
  clearAllProviderVoices,
  ensureProviderVoicesAreCached,
  getProviderVoice,
  removeProviderVoice,
  setProviderVoice,
  toCustomVoiceSummary,
} from './providerVoiceCache'
import { suggestVoiceForLanguage } from './suggestVoiceForLanguage'

const shim = installNodeTestShim()
const services = await startVoiceServices()
beforeEach(() => {
  services.answerWith()
  clearAllProviderVoices()
})
afterAll(() => services.close().then(shim.dispose))

const slt = 'microsoft-flite-slt'

test('callers share one load, and then its list', async () => {
  const loads = [ensureProviderVoicesAreCached('microsoft'), ensureProviderVoicesAreCached('microsoft', true)]
  const [first, second] = await Promise.all(loads)
  expect(second._unsafeUnwrap()).toBe(first._unsafeUnwrap())
  expect((await ensureProviderVoicesAreCached('microsoft'))._unsafeUnwrap()).toBe(first._unsafeUnwrap())
  expect(getStylesForVoice(slt)).toEqual(['Default'])
})

test('a load that was overtaken by a change doesn’t undo it', async () => {
  await ensureProviderVoicesAreCached('microsoft')
  const voice = getProviderVoice('microsoft', slt)._unsafeUnwrap()
  for (const change of [() => removeProviderVoice('microsoft', slt), clearAllProviderVoices]) {
    const load = ensureProviderVoicesAreCached('microsoft', true)
    change()
    expect((await load)._unsafeUnwrap()).toContainEqual(voice)
    expect(getProviderVoice('microsoft', slt).isErr()).toBe(true)
  }
  setProviderVoice('microsoft', voice)
  expect(getProviderVoice('microsoft', slt)._unsafeUnwrapErr().message).toBe(
    'No cache exists for provider microsoft',
  )
})

test('who signs in next gets none of the last user’s voices', async () => {
  await ensureProviderVoicesAreCached('microsoft')
  onSignOut()
  onSignIn()
  expect(getProviderVoice('microsoft', slt).isErr()).toBe(true)
})

test.each([
  [503, 'ServiceUnavailable', 'Generative Audio Service unavailable.'],
  [451, 'TtsAccessRestricted', 'Access to elevenlabs TTS service is restricted due to legal reasons.'],
  [403, 'TtsForbiddenError', 'Access to elevenlabs TTS service is forbidden.'],
  [500, 'TtsGenerationError', 'Error loading elevenlabs voices'],
  [200, 'TtsGenerationError', 'No elevenlabs voices found'],
] as const)('a refresh that is answered %i without voices keeps the list', async (status, type, message) => {
  await ensureProviderVoicesAreCached('elevenlabs')
  services.answerWith(call => call.json({ voices: [] }, status))
  expect((await ensureProviderVoicesAreCached('elevenlabs', true))._unsafeUnwrapErr()).toEqual({
    type,
    message,
  })
  expect((await ensureProviderVoicesAreCached('elevenlabs')).isOk()).toBe(true)
})

test('a voice that can’t be drawn is left out, and so is what nobody can read of another', async () => {
  const voice = { voiceId: 'a', name: 'Ada', category: '', labels: {}, featuredLanguages: 5, description: {} }
  const supportedLanguages = [{ language: 'en-US', accent: 7 }, { language: null }]
  const voices = [{ ...voice, supportedLanguages }, voice, null, { ...voice, supportedLanguages, name: {} }]
  services.answerWith(call => call.json({ voices }))
  expect((await ensureProviderVoicesAreCached('microsoft'))._unsafeUnwrap()).toEqual([
    {
      kind: 'stock',
      id: 'a',
      provider: 'microsoft',
      metadata: {
        displayName: 'Ada',
        gender: 'neutral',
        languageSummaries: [{ language: 'en-US' }],
        featuredLanguages: new Set(),
      },
    },
  ])
})

test('the clones in memory are listed only with their switch, and can become custom voices', async () => {
  const record = {
    storeId: 's',
    label: 'Me',
    voiceId: 'mock-clone-1',
    providerConfig: { provider: 'elevenlabs' },
  } as const
  for (const isOn of [false, true]) {
    channelFeatures.voiceCloning = isOn
    await ensureProviderVoicesAreCached('elevenlabs', true)
    expect(toCustomVoiceSummary(record).unwrapOr(undefined)?.kind).toBe(isOn ? 'custom-clone' : undefined)
  }
})

test('a voice that is not listed is followed by the featured one of the other language', async () => {
  const config = buildConfigWithOptions({ id: 'en-US-JaneNeural', provider: 'microsoft' }, 'en')
  expect((await suggestVoiceForLanguage('de', config))._unsafeUnwrap().id).toBe('microsoft-espeak-de')
})

test.each(['microsoft', 'elevenlabs'] as const)(
  '%s has a woman’s voice for each translation',
  async provider => {
    const config = buildConfigWithOptions({ id: `${provider}-flite-slt`, provider }, 'en')
    for (const language of Object.values(translationLanguageCodes)) {
      const { metadata } = (await suggestVoiceForLanguage(language, config))._unsafeUnwrap()
      expect([metadata.gender, metadata.languageSummaries[0].language.slice(0, 2)]).toEqual([
        'female',
        language,
      ])
    }
    expect((await suggestVoiceForLanguage('ja', config))._unsafeUnwrapErr()).toMatch('No voices available')
  },
)
