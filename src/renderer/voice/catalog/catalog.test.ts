/*
 * Checks the voice list from filtering and description to the configuration that speaks, and back
 * from a stored configuration to an entry of the list. The tests share three stock voices and a
 * custom one, and small builders for stored configurations and records. The provider store is
 * filled before each test with the same stock voices.
 */
import { beforeEach, expect, test } from 'vitest'
import type { CustomVoiceRecord } from '../customVoices/CustomVoiceEditor'
import { useProviderVoiceSummaryStore } from '../lists/providerVoiceCache'
import type { ProviderVoiceSummary, TtsVoiceSummary } from '../lists/TtsVoiceSummary'
import { ttsOutputFormatOptions } from '../strategies/outputQualities'
import type { StoredVoiceConfig, TtsProvider } from '../strategies/TtsProviderStrategy'
import type { VoiceOptions } from '../strategies/voiceOptions'
import {
  cleanAccentDisplayName,
  filterVoices,
  getDefaultFilterValues,
  getUniqueAccentsForLanguage,
  getUniqueBaseLanguagesFromVoices,
  getVoiceName,
  type VoiceFilterValues,
} from './filterVoices'
import { getAllVoicesForPreviewList } from './getAllVoicesForPreviewList'
import { buildEditedConfig, buildSpeechConfig } from './speechConfigs'
import { processStoredVoiceData, summarizeCustomVoice } from './storedVoice'
import { describeLanguages, getVoiceDisplayData } from './voiceDisplayData'

/**
 * The given metadata is spread last and so wins over the defaults. A voice that names no languages
 * speaks American English.
 */
const stock = (
  id: string,
  provider: TtsProvider,
  metadata: Partial<ProviderVoiceSummary['metadata']>,
): ProviderVoiceSummary => ({
  kind: 'stock',
  id,
  provider,
  metadata: {
    displayName: id,
    gender: 'neutral',
    languageSummaries: [{ language: 'en-US' }],
    featuredLanguages: new Set(),
    ...metadata,
  },
})
const ana = stock('Ana', 'elevenlabs', {
  gender: 'female',
  age: 'young',
  useCase: 'advertisement',
  languageSummaries: [
    { language: 'es-MX', accent: 'Latin-American' },
    { language: 'en-US', accent: 'american' },
  ],
})
const bo = stock('Bo', 'elevenlabs', { age: 'unknown' })
const cy = stock('Cy', 'microsoft', {
  gender: 'male',
  languageSummaries: [{ language: 'en-GB', accent: 'british' }],
})
/**
 * Shares id and provider with Cy, so only its kind, label and storeId tell the two apart.
 */
const narrator: TtsVoiceSummary = { ...cy, kind: 'custom', label: 'Narrator', storeId: 'Narrator' }
const voices = [ana, bo, cy, narrator]

/**
 * The language is "en" whatever the voice speaks, so a test that expects another one shows that it
 * was chosen later.
 */
const stored = (
  { id, provider }: TtsVoiceSummary,
  settings: VoiceOptions = {},
  model?: string,
): StoredVoiceConfig => ({
  provider,
  model,
  params: { voiceId: id, language: 'en', settings },
})
/**
 * The label serves as storeId too, by which a record is found again, so labels within one test
 * have to differ.
 */
const record = (label: string, providerConfig: StoredVoiceConfig): CustomVoiceRecord => ({
  storeId: label,
  label,
  voiceId: providerConfig.params!.voiceId!,
  providerConfig,
})

beforeEach(() =>
  useProviderVoiceSummaryStore.setState({
    providers: new Map([
      ['elevenlabs', [ana, bo]],
      ['microsoft', [cy]],
    ]),
  }),
)

// The expected text lists Microsoft, ElevenLabs and custom voices between bars. Spanish with
// "american" finds nothing, although Ana has both, because the accent must belong to a locale of
// the chosen language. A blank search lets all names pass, but the space in " cy" counts as part
// of the search.
test.each<[Partial<VoiceFilterValues>, string, string]>([
  [{}, '  ', 'Cy | Ana Bo | Narrator'],
  [{ language: 'es', accent: 'latin-american' }, '', ' | Ana | '],
  [{ language: 'es', accent: 'american' }, '', ' |  | '],
  [{ gender: 'female' }, '', ' | Ana | '],
  [{ category: 'advertisement' }, '', ' | Ana | '],
  [{ age: ['young', 'old'] }, '', ' | Ana | '],
  [{ category: undefined, age: undefined }, 'NA', ' | Ana | Narrator'],
  [{}, 'cy', 'Cy |  | '],
  [{}, ' cy', ' |  | '],
])('the filters %j and the search "%s" leave "%s"', (filters, search, expected) => {
  const lists = filterVoices(voices, { ...getDefaultFilterValues('en'), ...filters }, search)
  expect(
    [lists.microsoft, lists.elevenlabs, lists.custom]
      .map(list => list.map(getVoiceName).join(' '))
      .join(' | '),
  ).toBe(expected)
})

test('the menus offer what the voices have', () => {
  // Ana names Spanish first, so this order comes from the sorting and not from the voices.
  expect(getUniqueBaseLanguagesFromVoices(voices)).toEqual(['en', 'es'])
  expect(getUniqueAccentsForLanguage(voices, 'en')).toEqual(['american', 'british'])
  expect(getUniqueAccentsForLanguage(voices, 'es').map(cleanAccentDisplayName)).toEqual(['Latin American'])
  // Cy and Bo have no Spanish: Bo is missing under the first heading, and the second stays without
  // rows.
  const rows = getAllVoicesForPreviewList('Ana', 'es', [cy], [ana, bo])
  expect(rows.map(({ label, isSelected }) => [label, isSelected])).toEqual([
    ['Premium Voices', false],
    ['Ana', true],
    ['Default Voices', false],
  ])
})

test('an entry describes its voice in the language under which it is listed', () => {
  expect(getVoiceDisplayData(ana, 'es').description).toBe('Spanish (Mexican) (Multilingual) • Feminine')
  // Ana has no French locale, so the language stands there without a region.
  expect(getVoiceDisplayData(ana, 'fr').description).toBe('French (Multilingual) • Feminine')
  expect(describeLanguages(ana)).toBe('I speak Spanish (Mexican) and English (US).')
})

// The output format doesn't count as an option, so the first row still matches "Fast". Bo has the
// same empty options as "Plain", but that record belongs to Ana. In the last row Bo is among the
// voices, so only the caught error can lead to undefined.
test.each<[string, StoredVoiceConfig, string | undefined]>([
  ['the custom voice with its options', stored(cy, { speed: 1.5, outputFormat: 'any' }), 'Fast'],
  ['the stock voice when no options agree', stored(cy, { speed: 1.4 }), 'Cy'],
  ['no stranger with the same options', stored(bo), 'Bo'],
  ['nothing for a voice that is gone', stored({ ...bo, id: 'Gone' }), undefined],
  ['nothing for an unknown model', stored(bo, {}, 'unknown'), undefined],
])('a scene’s configuration preselects %s', (_name, config, expected) => {
  const records = [record('Plain', stored(ana)), record('Fast', stored(cy, { speed: 1.5 }))]
  const match = processStoredVoiceData(config, [ana, bo, cy], records)
  expect(match && getVoiceName(match.voice)).toBe(expected)
})

test('a custom voice speaks and is saved with its own model, a stock voice in the project’s language', () => {
  const saved = record('Bold', stored(ana, { style: 0.8 }, 'elevenMultilingualV2'))
  const voice = summarizeCustomVoice(saved)!
  const choices = { records: [saved], projectLanguage: 'en', filterLanguage: 'es' }
  // Ana speaks Spanish, so the filter's language replaces the "en" that was saved.
  expect(buildSpeechConfig(voice, choices, ttsOutputFormatOptions.ultra)).toMatchObject({
    model: 'elevenMultilingualV2',
    params: { language: 'es', settings: { style: 0.8, output_format: 'pcm_44100' } },
  })
  // The edited style replaces the saved 0.8, while the model still comes from the record.
  expect(buildEditedConfig(voice, { style: 0.3 }, choices)).toMatchObject({
    model: 'elevenMultilingualV2',
    params: { settings: { style: 0.3 } },
  })
  // No record belongs to a stock voice, so the project's language decides although the list is
  // filtered by Spanish.
  expect(buildSpeechConfig(ana, choices).params).toMatchObject({
    language: 'en',
    settings: { output_format: 'mp3_44100_96' },
  })
  expect(summarizeCustomVoice(record('Old', stored(ana, {}, 'multilingual-v1')))).toBeUndefined()
})

test('the voice that is shown as chosen is the one that speaks, whatever the language of the project', () => {
  const choices = { records: [], projectLanguage: 'es', filterLanguage: 'en' }
  // Bo speaks nothing but English, so the project's Spanish gives way to it.
  expect(buildSpeechConfig(bo, choices).params.language).toBe('en')
  expect(buildEditedConfig(bo, {}, choices).params.language).toBe('en')
  const rewritten = { provider: 'elevenlabs', params: { voiceId: 'Bo', language: 'es' } } as const
  // Bo is found by its id but has no Spanish, so Ana, of the same provider, takes its place.
  expect(processStoredVoiceData(rewritten, [bo, ana], [])?.voice).toBe(ana)
})
