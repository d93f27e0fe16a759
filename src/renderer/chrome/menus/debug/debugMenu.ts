/*
 * Assembles the debug menu as one tree of item templates. Most entries send a command, while the
 * overlay, forced error, disk space and recording limit entries write straight to `Settings`, and
 * the environment entries call functions of the cloud settings. Checked states and labels are read
 * from `Settings` during the build, so the tree has to be built again to show a change. The
 * helpers below `createDebugMenu` are constants that it reaches only when called, after the module
 * has loaded.
 */
import { environmentNames, type LocalService } from '../../../foundation/cloud/deployment'
import {
  defaultMinDiskSpaceMbRequiredForRecording,
  defaultRecordingTimeLimitInSeconds,
  defaultRecordingTimeRemainingLimitInSeconds,
  minuteInSeconds,
} from '../../../foundation/constants'
import {
  toggleLocalEnvironmentOverride,
  updateEnvironment,
} from '../../../foundation/settings/cloudEnvironments'
import { Settings } from '../../../foundation/settings/Settings'
import { isDevMode } from '../../../foundation/system/environment'
import { strings } from '../../../resources/strings'
import {
  type MenuItemTemplate,
  makeCommandMenuItemTemplate,
  makeForcedErrorMenuItem,
  makeMainMenuItem,
  makeSeparator,
  makeSettingsCheckbox,
  makeSettingsRadioGroup,
} from '../menuItems'
import { makeCommandItems, makeSubmenu } from './debugMenuItems'
import { featureSwitchMenu } from './featureSwitchMenu'
import { createProcessInfoItem, createProtocolInfoMenu } from './informationItems'
import { createSetSettingsMenu } from './setSettingsMenu'
import { createTestingFeaturesMenu } from './testingFeaturesMenu'

/**
 * Only part of the labels come from here; others are written in place, and those of plain command
 * items come from the command table.
 */
const texts = strings.debug

/** The tools of developers and testers. Its commands are carried out in `editor/debug` and by the main process. */
export const createDebugMenu = (): MenuItemTemplate => ({
  label: texts.debug,
  submenu: [
    createSetSettingsMenu(),
    featureSwitchMenu(),
    createTestingFeaturesMenu(),
    createOverlayMenu(),
    createForceErrorMenu(),
    makeSubmenu(
      'Auth',
      'authTest',
      makeCommandItems('debugClearAccessToken', 'debugClearRefreshToken', 'debugRefreshAccessToken'),
    ),
    makeSubmenu(
      'Progress State',
      'progress-state',
      makeCommandItems(
        'debugProgressDeterminate',
        'debugProgressIndeterminate',
        'debugProgressKelvistaSync',
        'debugProgressModal',
      ),
    ),
    createDiskSpaceMenu(),
    createRecordingLimitMenu(),
    makeSubmenu(
      texts.simulateCrash,
      'simulateerrorcrash',
      makeCommandItems(
        'debugSimulateUnhandledErrorInRenderer',
        'debugSimulateUnhandledMalformedErrorInRenderer',
        'debugSimulateUnhandledPromiseRejectionInRenderer',
        'debugSimulateUnhandledMalformedPromiseRejectionInRenderer',
        'debugSimulateWarningReport',
        'debugSimulateCrashInRenderer',
        'debugSimulateUnhandledErrorInMain',
        'debugSimulateCrashInMain',
      ),
    ),
    makeSubmenu(texts.performance, 'debugperformance', makeCommandItems('debugSaveMetrics')),
    createEnvironmentMenu(),
    makeSubmenu(texts.openDialogs, 'opendialogs', [
      ...makeCommandItems('debugErrorDialogRenderer', 'debugErrorDialogMain', 'debugShowDiagnostics'),
      makeMainMenuItem('debugShowDownloadProgress', true),
      makeCommandMenuItemTemplate(texts.showDownloadNoProgress, 'debugShowDownloadProgress', false),
      ...makeCommandItems(
        'debugShowSampleInfoModal',
        'debugShowSampleInputModal',
        'debugShowSampleDropdownModal',
        'debugShowSampleProgressModal',
      ),
    ]),
    makeSubmenu(texts.updates, 'autoupdates', [
      makeCommandMenuItemTemplate(texts.showUpdateAvailable, 'updateAvailable'),
      makeCommandMenuItemTemplate(texts.hideNotifications, 'dismissNotification'),
      ...makeCommandItems(
        'debugCheckForUpdate',
        'debugInAppUpdate',
        'debugToggleAlignerUpdateUI',
        'debugToggleVerboloUpdateUI',
      ),
    ]),
    makeSubmenu(
      'Room Noise',
      'room-noise',
      makeCommandItems('debugUpdateRoomNoiseCandidates', 'debugPlayCandidate', 'exportRoomNoiseCandidates'),
    ),
    createProtocolInfoMenu(),
    createProcessInfoItem(),
  ],
})

/**
 * The position is a single setting with four possible values, so choosing one replaces the last.
 * The checkboxes each flip a boolean setting of their own, and none of them is disabled here while
 * `showDebugOverlay` is off.
 */
const createOverlayMenu = () =>
  makeSubmenu('Debug Overlay', 'debugOverlay', [
    makeSettingsCheckbox('showDebugOverlay', 'Show Debug Overlay'),
    makeSubmenu(
      'Overlay Position',
      'overlayPosition',
      makeSettingsRadioGroup('debugOverlayPosition', [
        { value: 'topLeft', label: 'Top Left' },
        { value: 'topRight', label: 'Top Right' },
        { value: 'bottomLeft', label: 'Bottom Left' },
        { value: 'bottomRight', label: 'Bottom Right' },
      ]),
    ),
    makeSeparator(),
    makeSettingsCheckbox('showFPS', 'FPS'),
    makeSettingsCheckbox('showCursorPosition', 'Cursor Position'),
    makeSettingsCheckbox('showSelection', 'Selection'),
    makeSettingsCheckbox('showSectionAndParagraphTimes', 'Section and Paragraph Times'),
    makeSettingsCheckbox('showDebugTranscriptKeyframeData', 'Section Transcript Keyframe Data'),
    makeSettingsCheckbox('showTTSData', 'TTS Data'),
    makeSettingsCheckbox('showUndoStack', 'Undo Stack'),
    makeSettingsCheckbox('showLanguages', 'Languages'),
  ])

/**
 * Each item flips one flag in `Settings.errorSimulation` and copies the others, so several
 * failures can be forced at the same time. A flag stays on until its item is clicked again or the
 * settings are changed elsewhere.
 */
const createForceErrorMenu = () =>
  makeSubmenu('Force Error', 'forceError', [
    makeForcedErrorMenuItem('scriptGenBadResponse', 'Script Generation: Force Bad Response'),
    makeForcedErrorMenuItem('scriptGenContentFilter', 'Script Generation: Force Content Filter'),
    makeForcedErrorMenuItem(
      'failTranscriptionWithScrunch',
      'Transcription: Force a Transcript Scrunch Error',
    ),
    makeForcedErrorMenuItem(
      'failAlignerModelDownload',
      'Transcription: Force Aligner Model Download To Fail',
    ),
    makeForcedErrorMenuItem(
      'failDutchAlignerModelDownload',
      'Transcription: Force Dutch Aligner Model Download To Fail',
    ),
    makeForcedErrorMenuItem('failTranscriptionAlignment', 'Transcription: Force Text Alignment To Fail'),
    makeForcedErrorMenuItem(
      'failTranscriptionFromVendor',
      'Transcription: Force Transcription From Vendor To Fail',
    ),
    makeForcedErrorMenuItem('failTranslation', 'Translation: Force Translation To Fail'),
  ])

/**
 * The values are in megabytes, counted in thousands: 10_000 is 10GB and 10_000_000 is 10TB. The
 * default option takes value and label from the same constant, so they can't drift apart. An
 * option is checked only if it equals the setting exactly; with a value outside the list, none is.
 */
const createDiskSpaceMenu = (): MenuItemTemplate => ({
  label: 'Disk space required to record',
  submenu: makeSettingsRadioGroup('minDiskSpaceMbForRecording', [
    {
      value: defaultMinDiskSpaceMbRequiredForRecording,
      label: `${defaultMinDiskSpaceMbRequiredForRecording}MB (default)`,
    },
    { value: 10_000, label: '10GB' },
    { value: 100_000, label: '100GB' },
    { value: 10_000_000, label: '10TB' },
  ]),
})

/**
 * Values in seconds, offered by both recording settings below after their own default. A default
 * of 60 or 300 would put the same value into a group twice, and both options would then show as
 * checked.
 */
const otherLimits = [
  { value: 60, label: '1 minute' },
  { value: 300, label: '5 minutes' },
]

/**
 * Sets how long a recording may run and the threshold for the warning about the time remaining.
 * The two are independent settings, and nothing here keeps the threshold below the limit.
 */
function createRecordingLimitMenu(): MenuItemTemplate {
  // Both are in seconds, but the labels differ: the limit is divided by `minuteInSeconds`, so 5400
  // would read as 90 minutes, while the threshold is shown as it is. A limit that isn't a whole
  // number of minutes would show a fraction.
  const [limit, threshold] = [defaultRecordingTimeLimitInSeconds, defaultRecordingTimeRemainingLimitInSeconds]
  return {
    label: 'Recording Limit Settings',
    submenu: [
      {
        label: 'Recording Time Limit',
        submenu: makeSettingsRadioGroup('recordingTimeLimitInSeconds', [
          { value: limit, label: `${limit / minuteInSeconds} minutes (default)` },
          ...otherLimits,
        ]),
      },
      {
        label: 'Time Remaining Warning Threshold',
        submenu: makeSettingsRadioGroup('recordingTimeRemainingLimitInSeconds', [
          { value: threshold, label: `${threshold} seconds (default)` },
          ...otherLimits,
        ]),
      },
    ],
  }
}

/**
 * One radio item for each known environment, with the current one checked. The submenu for local
 * overrides comes first, but only in dev mode and while the environment is `dev`; after a switch
 * to another environment it is gone from the next menu built.
 */
const createEnvironmentMenu = () =>
  makeSubmenu(texts.cloudEnvironment, 'setenvironment', [
    ...(isDevMode() && Settings.environment === 'dev' ? [createLocalOverridesMenu()] : []),
    ...environmentNames.map(
      (name): MenuItemTemplate => ({
        type: 'radio',
        label: name,
        id: `setenvironment${name}`,
        checked: Settings.environment === name,
        click: () => updateEnvironment(name),
      }),
    ),
  ])

/**
 * Lists the services that have an entry in the deployment's `localOverrideConfigs`, each with a
 * checkbox that says whether it is overridden now.
 */
function createLocalOverridesMenu(): MenuItemTemplate {
  // `Object.keys` yields plain strings; the cast holds as long as the configuration has no keys
  // but service names.
  const services = Object.keys(Settings.deployment.localOverrideConfigs) as LocalService[]
  const items = services.map((service): MenuItemTemplate => {
    // A service without an entry in the overrides counts as not local, so `checked` is a real
    // boolean and not undefined.
    const isLocal = Boolean(Settings.localEnvironmentOverrides[service])
    return {
      type: 'checkbox',
      label: isLocal ? `${service} (LOCAL)` : service,
      id: `localEnvironmentOverride_${service}`,
      checked: isLocal,
      // Passes only the name; the new state isn't taken from `isLocal`, which dates from when the
      // menu was built.
      click: () => toggleLocalEnvironmentOverride(service),
    }
  })
  // Takes the place of the list when no service is configured, so that the submenu opens on an
  // explanation and not on nothing. It is disabled and has no click.
  const nothing = { label: 'No local URLs configured', enabled: false }
  return makeSubmenu(
    texts.localEnvironmentOverrides,
    'localEnvironmentOverrides',
    items.length > 0 ? items : [nothing],
  )
}
