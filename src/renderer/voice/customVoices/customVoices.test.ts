/*
 * Checks the store of custom voices by what a newly made editor reads from it. The migration tests
 * `fill` a store with old data, call `runCustomVoiceMigrations` and compare the outcome through
 * `expectStored`; the last test works on one editor directly. A shim is installed before each test
 * and disposed of after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore, StaticSettings } from '../../foundation/system/persistentStore'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { CustomVoiceEditor } from './CustomVoiceEditor'
import { runCustomVoiceMigrations } from './customVoiceMigrations'

let shim: ReturnType<typeof installNodeTestShim>
beforeEach(() => {
  shim = installNodeTestShim()
})
afterEach(() => shim.dispose())

async function fill(storeName: string, values: Record<string, unknown>) {
  const store = createStore(storeName)
  // Each write is awaited, so the old data is in place before the migration starts.
  for (const [key, value] of Object.entries(values)) await store.set(key, value)
}

/** As the next reader finds them. */
const expectStored = (voices: unknown[]) =>
  vi.waitFor(() => {
    // Every try needs a new editor, since one that has already loaded its values may not see a
    // write that finishes later.
    const editor = new CustomVoiceEditor()
    expect(editor.getCurrentSchemaVersion()).toBe(3)
    expect(editor.getAllVoices()).toEqual(voices)
  })

const voiceId = 'en-GB-RyanNeural'
/**
 * The flat form of a preset. `toMicrosoftConfig` makes `voiceModel` the `voiceId`, shortens
 * 'en-GB' to the language 'en' and moves style, speed and pitch into `settings`.
 */
const oldFields = { voiceModel: voiceId, langFamily: 'en-GB', style: 'Chat', speed: 1.2, pitch: 1 }
const settings = { style: 'Chat', speed: 1.2, pitch: 1 }
const record = (storeId: string, providerConfig: object) => ({
  storeId,
  label: storeId,
  voiceId,
  providerConfig,
})

test('the presets of the oldest versions become custom voices, once', async () => {
  // 'broken' names no `voiceModel`, so it can't become a voice, and 'mine' must arrive in spite of
  // it. The store of custom voices has no metadata yet, so the editor enters version 0, which
  // leads to the migration of presets.
  await fill(StaticSettings.ttsSettingsPresetsFileName, {
    broken: { label: 'Broken' },
    mine: { ...oldFields, label: 'My voice', gender: 2 },
  })
  const providerConfig = { provider: 'microsoft', params: { voiceId, language: 'en', settings } }
  // The second run finds version 3 and does nothing. If it migrated again, the preset would be
  // there twice under two store ids.
  for (const _start of [1, 2]) {
    runCustomVoiceMigrations()
    await expectStored([{ storeId: expect.any(String), label: 'My voice', voiceId, providerConfig }])
  }
})

test('old records are brought up to date, also behind one that is broken', async () => {
  const params = { voiceId, language: 'de', settings: { stability: 0.3 } }
  // Has no `params`, so converting it throws. The failure is logged and the record stays as it
  // was.
  const broken = record('broken', { provider: 'microsoft' })
  // Its model isn't the renamed one, so the migration leaves it alone.
  const current = record('current', { provider: 'elevenlabs', model: 'elevenV3', params })
  await fill(StaticSettings.ttsCustomVoicesFileName, {
    __meta: { schemaVersion: 1 },
    broken,
    flat: record('flat', { provider: 'microsoft', params: oldFields }),
    renamed: record('renamed', { provider: 'elevenlabs', model: 'multilingual-v2', params }),
    current,
  })
  runCustomVoiceMigrations()
  // 'flat' keeps an output format because `updateCustomVoice` stores the configuration as given,
  // whereas `saveCustomVoice` removes it. The labels stay, as the migration passes none.
  await expectStored([
    broken,
    record('flat', {
      provider: 'microsoft',
      params: {
        voiceId,
        language: 'en',
        settings: { ...settings, outputFormat: 'Audio16Khz32KBitRateMonoMp3' },
      },
    }),
    record('renamed', { provider: 'elevenlabs', model: 'elevenMultilingualV2', params }),
    current,
  ])
})

test('a voice is saved without its output format, and keeps its name when the new one is blank', () => {
  const editor = new CustomVoiceEditor()
  // The parameter `settings` hides the constant of that name above.
  const config = (settings: Record<string, number | string>) =>
    ({ provider: 'elevenlabs', model: 'elevenV3', params: { voiceId, language: 'en', settings } }) as const
  const storeId = editor.saveCustomVoice(
    voiceId,
    'Calm',
    config({ stability: 1, output_format: 'pcm_44100' }),
  )
  expect(editor.getAllVoices()).toEqual([
    { storeId, label: 'Calm', voiceId, providerConfig: config({ stability: 1 }) },
  ])

  // Two spaces trim to an empty string, so the label falls back to 'Calm'.
  editor.updateCustomVoice(storeId, config({ stability: 0 }), '  ')
  expect(editor.getVoiceById(storeId)).toMatchObject({
    label: 'Calm',
    providerConfig: config({ stability: 0 }),
  })
  editor.updateCustomVoice(storeId, config({}), ' Wild ')
  expect(editor.getVoiceById(storeId)?.label).toBe('Wild')

  editor.deleteCustomVoice(storeId)
  // An update finds no record under the deleted id and writes nothing, so it can't bring the voice
  // back.
  editor.updateCustomVoice(storeId, config({}), 'Back')
  expect(editor.getAllVoices()).toEqual([])
})
