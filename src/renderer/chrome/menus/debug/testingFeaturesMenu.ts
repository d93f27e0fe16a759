/*
 * Builds the submenu for trying out features: commands for transcripts and scenes, the choice of a
 * speech model, and simulated states of avatar providers and voice cloning. The simulated states
 * live in `Settings`; the items read them when built and write them when clicked. Provider
 * overrides are independent of each other, whereas at most one voice clone flag is left on after a
 * click.
 */
import { supportedAvatarProviders } from '../../../../protocols/avatars'
import { Settings } from '../../../foundation/settings/Settings'
import { type MenuItemTemplate, makeSettingsRadioGroup } from '../menuItems'
import { makeCommandItems, makeSubmenu } from './debugMenuItems'

export const createTestingFeaturesMenu = () =>
  makeSubmenu('Testing Features', 'features-submenu', [
    makeSubmenu(
      'Transcript Debug Helpers',
      'transcriptDebugHelpers',
      makeCommandItems(
        'debugTranscriptDiff',
        'debugCreateAndCompareHashesForSections',
        'debugTriggerPostProcessProjectTranscript',
      ),
    ),
    makeSubmenu(
      'Smart Scenes',
      'smartScenes',
      makeCommandItems('debugGenerateSmartScenesForProject', 'applySmartScenesForLastSection'),
    ),
    makeSubmenu(
      'Set ElevenLabs TTS Model',
      'elevenLabsTTSModelTest',
      makeSettingsRadioGroup('testElevenLabsTTSModel', [
        { value: 'elevenMultilingualV2', label: 'Multilingual V2' },
        { value: 'elevenTurboV25', label: 'Turbo V2.5' },
        { value: 'elevenFlashV25', label: 'Flash V2.5' },
        { value: 'elevenV3', label: 'V3' },
        { value: 'elevenV4', label: 'V4' },
        { value: 'elevenV4Turbo', label: 'V4 Turbo' },
      ]),
    ),
    ...makeCommandItems('debugExportGoldenSampleTest', 'stressTest', 'debugAligner'),
    makeSubmenu('Generative Features', 'generativeFeatures', [
      ...makeCommandItems('printUnfilteredVoices', 'debugClearCachedVoices'),
      makeSubmenu(
        'Avatar Provider Status Overrides',
        'avatarProviderStatusOverrides',
        supportedAvatarProviders.map(createStatusOverrideMenu),
      ),
      makeSubmenu('Voice Clone', 'voiceClone', voiceCloneFlags.map(createVoiceCloneItem)),
    ]),
  ])

/**
 * The order is that of the menu. Null stands for no override and has to be in the list, or an
 * override could not be taken back here.
 */
const avatarProviderStatusOverrides = [null, 'Available', 'Unavailable', 'Deprecated', 'Banned']

function createStatusOverrideMenu(provider: string): MenuItemTemplate {
  // A provider that was never overridden has no entry; turning undefined into null makes the
  // strict comparison below match the default option.
  const current = Settings.debugAvatarProviderStatusOverrides[provider] ?? null
  const id = `avatarProviderStatusOverride_${provider}`
  const items = avatarProviderStatusOverrides.map(
    (status): MenuItemTemplate => ({
      type: 'radio',
      label: status ?? 'Default (no override)',
      id: `${id}_${status ?? 'default'}`,
      checked: status === current,
      click: () => {
        // Reads the overrides at the time of the click, not of the build, so changes made to other
        // providers in between survive. It assigns a new object in place of changing the old one.
        // Choosing the default stores null under the provider and doesn't remove the key.
        Settings.debugAvatarProviderStatusOverrides = {
          ...Settings.debugAvatarProviderStatusOverrides,
          [provider]: status,
        }
      },
    }),
  )
  // The override shows in the parent's label, so it can be seen without opening the submenu.
  return makeSubmenu(current ? `${provider} (${current})` : provider, id, items)
}

/**
 * Maps boolean settings to their labels. An entry added here gets a menu item and joins the group
 * in which one flag switches off the others.
 */
const voiceCloneDebugSettings = {
  debugVoiceCloneMicrophoneFailure: 'Fail Microphone Access',
  debugVoiceCloneRecordingFinishFailure: 'Fail Recording Finish',
  debugVoiceCloneScriptLoadFailure: 'Fail Script Loading',
  debugVoiceCloneLoadFailure: 'Fail Clone List Loading',
  debugVoiceCloneScriptChanged: 'Simulate Script Changed',
  debugVoiceCloneLimitExceeded: 'Exceed Clone Limit',
  debugVoiceCloneSubmissionFailure: 'Fail Submission',
  debugVoiceCloneForceCreatingStatus: 'Show Creating Voice Clone',
  debugVoiceCloneForceRejectedStatus: 'Show Failed Voice Clone',
}
type VoiceCloneFlag = keyof typeof voiceCloneDebugSettings
/**
 * Evaluated while the module loads, so it must stay below the object it reads.
 */
const voiceCloneFlags = Object.keys(voiceCloneDebugSettings) as VoiceCloneFlag[]

const createVoiceCloneItem = (flag: VoiceCloneFlag): MenuItemTemplate => ({
  type: 'checkbox',
  label: voiceCloneDebugSettings[flag],
  id: `voiceClone_${flag}`,
  checked: Settings[flag],
  click: () => toggleExclusiveDebugSetting(flag),
})

/** One simulated failure would hide the next. */
function toggleExclusiveDebugSetting(clicked: VoiceCloneFlag) {
  // Must be worked out before the loop, which overwrites the clicked flag. With A on, a click on B
  // gives true, so A goes off and B on; a second click on B gives false, and all go off.
  const isOn = !Settings[clicked]
  for (const flag of voiceCloneFlags) Settings[flag] = isOn && flag === clicked
}
