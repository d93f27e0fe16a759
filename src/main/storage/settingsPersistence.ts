import { withoutSignInCallbacks } from '../../renderer/foundation/cloud/signIn/signInCallbacks'
import { registerHandler } from '../../renderer/foundation/commands/commandBus'
import type { defaultSettings } from '../../renderer/foundation/settings/defaultSettings'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { getMainThreadShim, type MainThreadStore } from '../../renderer/foundation/system/nodeShim'
import { createStore, StaticSettings } from '../../renderer/foundation/system/persistentStore'
import { takeGoodParts } from '../../renderer/foundation/values/takeGoodParts'
import { settingExamples } from './settingExamples'

/** Keeps chosen settings through restarts. All others start from their default. */
export const persistedSettingKeys = [
  'recordingTimeLimitInSeconds',
  'lastProject',
  'recentProjects',
  'sessionIdProjectMap',
  'environment',
  'showDebugOverlay',
  'debugOverlayPosition',
  'showSectionAndParagraphTimes',
  'showDebugTranscriptKeyframeData',
  'showCursorPosition',
  'showTTSData',
  'showSelection',
  'showLanguages',
  'inputDeviceId',
  'missingMicrophone',
  'microphoneNames',
  'outputDevices',
  'outputDeviceIndex',
  'audioSampleRate',
  'waveformEditorPanelHeight',
  'previewPanelHeight',
  'autoApplyNoiseReduction',
  'defaultProjectDirectory',
  'exportAudioLocation',
  'exportSRTLocation',
  'importAudioLocation',
  'customVstLocation',
  'temporaryRecordingDirectory',
  'cleanupOldTemporaryRecordings',
  'previousLaunchTimestamp',
  'lastInterruptionReport',
  'unansweredBackup',
  'unsavedBackupFolders',
  'newRecordings',
  'projectSaves',
  'allowedLinks',
  'transcriptionLanguageCode',
  'commandLineArguments',
  'shareAnalytics',
  'updateInProgress',
  'dockPropertiesPanel',
  'lastVersionSeen',
  'showWhatsNewOnNonProduction',
  'autoPreviewFindResults',
  'kvbExportAction',
  'captionExportType',
  'exportDestinationDefault',
  'showKelvistaExportSettings',
  'windowBounds',
  'playMode',
  'defaultFileExportPresetId',
  'defaultSyncSettingsPresetId',
  'debugTranscriptItems',
  'exportScriptFileExtension',
  'shortenPausesDefaults',
  'volumeMeterBehavior',
  'ttsStoredConfig',
  'ttsApplyToEntireProject',
  'shouldPromptLanguage',
  'showCreateAudioPrompt',
  'startWithDevToolsOpen',
  'transcribeOnImport',
  'selectedImportMode',
  'showImportOptionsDialog',
  'isVstWarningSuppressed',
  'updateOnStart',
  'autoNormalizeOnImport',
  'showVideoPreview',
  'deepgramNonEnglishModelName',
  'fillerWordsMode',
  'repeatFilterList',
  'ttsPronunciationReplacements',
  'selectedPronunciationPreviewVoice',
  'debugAlwaysRefreshAccessToken',
  'localEnvironmentOverrides',
  'isExportCompleteModalSuppressed',
  'releaseRing',
] as const satisfies (keyof typeof defaultSettings)[]

let settingsPersistenceEnabled = true
let configStore: MainThreadStore | undefined

/** Values that a start-up switch sets hold for this run only. */
export function pauseSettingsPersistence() {
  settingsPersistenceEnabled = false
}

export function resumeSettingsPersistence() {
  settingsPersistenceEnabled = true
}

function getSettingsConfigStore() {
  configStore ??= getMainThreadShim()!.createStore(StaticSettings.configStoreFileName)
  return configStore
}

/** Reads what was stored, and stores every later change, whichever process makes it. */
export function restorePersistedSettings() {
  const store = getSettingsConfigStore()
  const settings = Settings as Record<string, unknown>
  const damaged = new Map<string, unknown>()
  for (const key of persistedSettingKeys) {
    if (!store.has(key)) continue
    const stored = store.get(key)
    const value = takeGoodSetting(stored, settings[key], settingExamples[key])
    if (JSON.stringify(value) !== JSON.stringify(stored)) damaged.set(key, value)
    if (value === undefined) continue
    const restored = withoutSignInCallbacks(value)
    console.debug('Restoring setting: ', key, restored)
    settings[key] = restored
  }
  if (damaged.size > 0) replaceDamaged(store, damaged)

  const persisted: ReadonlySet<string> = new Set(persistedSettingKeys)
  registerHandler('settingChanged', (_event, key, value) => {
    if (!settingsPersistenceEnabled || !persisted.has(key)) return
    console.debug('Storing setting: ', key, value)
    try {
      store.set(key, value)
    } catch (error) {
      // A full disk must not end the application for the sake of a setting, which still holds for this run.
      console.error(`Unable to store the setting ${key}`, error)
    }
  })

  if (Settings.lastVersionSeen) return
  // Older versions noted the time of their start, but not which version it was. A start of ours that never showed the
  // first steps, such as one from the command line, has left the question about the language.
  const followsOlderVersion = Settings.previousLaunchTimestamp !== 0 && !store.has('shouldPromptLanguage')
  Settings.shouldPromptLanguage = true
  if (followsOlderVersion) Settings.lastVersionSeen = '2022.2.0'
}

/** A list where a text is expected, or a list that holds nothing, would stop every start. */
const takeGoodSetting = (value: unknown, preset: unknown, example = preset) =>
  value === null && preset === null ? null : takeGoodParts(value, example)

/** What was wrong may still mean something to its writer, say another version. */
function replaceDamaged(store: MainThreadStore, damaged: ReadonlyMap<string, unknown>) {
  console.warn('Some stored settings hold what they can’t:', [...damaged.keys()])
  try {
    store.keepCopy()
    for (const [key, value] of damaged) {
      if (value === undefined) store.delete(key)
      else store.set(key, value)
    }
  } catch (error) {
    console.error('Unable to put the stored settings right', error)
  }
}

/** Whether to report crashes of this start, before there are settings. One store answers for all release channels. */
export function readStartupShareAnalytics(): boolean {
  try {
    return createStore('norvane-verbolo-config-production').get('shareAnalytics') !== false
  } catch (error) {
    console.warn('Error getting analytics settings. Defaulting to true.', error)
    return true
  }
}
