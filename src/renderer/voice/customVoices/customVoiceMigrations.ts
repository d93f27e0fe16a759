// Brings the store of custom voices up to date. The main process does it at every start, before there is a page.
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { createTtsPresetEditor, type TtsPreset } from '../../model/project/ttsPresets'
import { getBaseLanguageCode } from '../../resources/languages'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import { CustomVoiceEditor } from './CustomVoiceEditor'

export function runCustomVoiceMigrations(): void {
  const editor = new CustomVoiceEditor()
  if (!editor.shouldMigrate()) {
    console.debug('No custom voice migration needed.')
    return
  }
  logFailureOf(() => {
    const version = editor.getCurrentSchemaVersion()
    if (version === 0) migrateCustomVoicesFromV0(editor)
    if (version === 1) migrateCustomVoicesFromV1(editor)
    migrateCustomVoicesToV3(editor)
    console.info('Custom voice migration successful.')
  })
  // Also after a failure: a second run would save the presets twice.
  console.info('Custom voice migration completed.')
  logFailureOf(() => editor.completeMigration())
}

/** The user's voices were presets, in a store of their own, which stays as it is. */
function migrateCustomVoicesFromV0(editor: CustomVoiceEditor): void {
  console.info('Starting migration from v0 to v2 of custom voices.')
  const presets = createTtsPresetEditor()
  migrateEach(presets.getPresetsForIds(presets.getUserPresetIds()), preset => {
    editor.saveCustomVoice(preset.voiceModel, preset.label, toMicrosoftConfig(preset))
    console.info(`Migrated custom voice preset from v0 to v2: ${preset.label}`)
  })
  console.info('Migration from v0 to v2 completed.')
}

/** A Microsoft voice's parameters were the fields of a preset. */
function migrateCustomVoicesFromV1(editor: CustomVoiceEditor): void {
  console.info('Starting migration from v1 to v2 of custom voices.')
  migrateEach(editor.getAllVoices(), ({ storeId, label, providerConfig }) => {
    if (providerConfig.provider !== 'microsoft') return
    editor.updateCustomVoice(storeId, toMicrosoftConfig(providerConfig.params as TtsPreset))
    console.info(`Migrated custom voice from v1 to v2: ${label}`)
  })
  console.info('Migration from v1 to v2 completed.')
}

/** The one ElevenLabs model had another name. */
function migrateCustomVoicesToV3(editor: CustomVoiceEditor): void {
  console.info('Starting migration to v3 of custom voices')
  migrateEach(editor.getAllVoices(), ({ storeId, providerConfig: { provider, model, params } }) => {
    if (provider !== 'elevenlabs' || model !== 'multilingual-v2') return
    editor.updateCustomVoice(storeId, { provider, model: 'elevenMultilingualV2', params: { ...params } })
  })
  console.info('Migration to v3 completed.')
}

function toMicrosoftConfig({ voiceModel, langFamily, style, speed, pitch }: TtsPreset): TtsProviderConfig {
  if (!voiceModel) throw new Error('A saved voice names no voice of its provider.')
  const settings = { style, speed, pitch, outputFormat: 'Audio16Khz32KBitRateMonoMp3' }
  // An unknown locale leaves it without a language, as stored configurations may be.
  const language = getBaseLanguageCode(langFamily) as string
  return { provider: 'microsoft', params: { voiceId: voiceModel, language, settings } }
}

/** There is no second run, so one broken record must not cost the user those behind it. */
function migrateEach<Entry>(entries: readonly Entry[], migrate: (entry: Entry) => void): void {
  for (const entry of entries) logFailureOf(() => migrate(entry))
}

function logFailureOf(step: () => void): void {
  try {
    step()
  } catch (error) {
    console.error(`Migration failed: ${getErrorFromUnknown(error).message}`)
  }
}
