/*
 * Lets a tester change settings that have no other entry in this menu or need free input. Typed
 * settings send a command with the name and the type of the value, toggled ones flip a boolean in
 * `Settings` directly, and the last item puts the defaults back.
 */
import { defaultSettings } from '../../../foundation/settings/defaultSettings'
import { Settings } from '../../../foundation/settings/Settings'
import { strings } from '../../../resources/strings'
import {
  type MenuItemTemplate,
  makeCommandMenuItemTemplate,
  makeSeparator,
  makeSettingsCheckbox,
} from '../menuItems'
import { makeSubmenu } from './debugMenuItems'

/**
 * `showsDefault` marks the settings whose default value goes along with the command. Its mere
 * presence counts, not its value, so `showsDefault: false` would act like true.
 */
const typedSettings = [
  { name: 'deepgramModelName' },
  { name: 'deepgramNonEnglishModelName' },
  { name: 'lastVersionSeen' },
  { name: 'previousLaunchTimestamp' },
  { name: 'recordingTimeLimitInSeconds', showsDefault: true },
  { name: 'recordingTimeRemainingLimitInSeconds', showsDefault: true },
  { name: 'sectionBreakGapLength', showsDefault: true },
] as const

/**
 * `as const` keeps the names as literal types, so the compiler rejects one that isn't a boolean
 * setting. The name is also the label.
 */
const toggledSettings = [
  'debugAddAdditionalLanguages',
  'debugAddFiveSecondDelayToAlignerModelDownload',
  'debugAlwaysRefreshAccessToken',
  'debugExportAlignerInputs',
  'debugForceAvatarRateLimitedError',
  'debugForceExportToKelvistaWithVideo',
  'debugForceHangOnAligner',
  'debugForceHangOnTranscribe',
  'debugPrintAnalyticsToConsole',
  'debugTranscriptItems',
  'debugUseRealVoiceCloneService',
  'printScriptGenPromptToConsole',
  'sendBadAccessToken',
  'shouldPromptLanguage',
  'showAllVoices',
  'showCreateAudioPrompt',
  'showWhatsNewOnNonProduction',
  'simulateCorruptProjectOnSave',
  'skipKelvistaVersionCheck',
  'startWithDevToolsOpen',
  'switchParallelizationOff',
] as const

export const createSetSettingsMenu = () =>
  makeSubmenu('Set Settings', 'set-settings', [
    makeSubmenu('Configure Settings', 'configure-settings', typedSettings.map(createTypedSettingItem)),
    makeSeparator(),
    makeSubmenu(
      'Toggle Settings',
      'toggle-settings',
      toggledSettings.map(name => makeSettingsCheckbox(name, name)),
    ),
    makeSeparator(),
    { label: strings.debug.resetAllSettings, id: strings.debug.resetAllSettings, click: resetAllSettings },
  ])

/**
 * The command gets the name, the JavaScript type of the default and, if marked, the default
 * itself. A default of 2 sends 'number' and 2, or 'number' and undefined without the mark. The
 * type comes from the default and not from the current value, so a default of null would send
 * 'object'.
 */
function createTypedSettingItem(setting: (typeof typedSettings)[number]): MenuItemTemplate {
  const { name } = setting
  const preset = defaultSettings[name]
  // Only null and undefined read as "blank"; 0 shows as 0.
  const label = `${name} (${Settings[name] ?? 'blank'})`
  return makeCommandMenuItemTemplate(
    label,
    'debugSetSetting',
    name,
    typeof preset,
    'showsDefault' in setting ? preset : undefined,
  )
}

/**
 * Writes over the live `Settings` object, so whoever holds it sees the defaults. `deployment` must
 * come after the spread to win over the default. Keys that `defaultSettings` lacks keep their
 * value.
 */
function resetAllSettings() {
  // Where the services run is a fact of this start: without it no environment could be chosen again.
  Object.assign(Settings, { ...defaultSettings, deployment: Settings.deployment })
}
