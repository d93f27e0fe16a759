/*
 * Builds the settings submenu as a template of plain data: labels, ids, checked states and click
 * handlers. createSettingsMenu puts together what the smaller builders return, and the builders
 * that work out a checked state here read Settings at the moment they are called, so those marks
 * are a snapshot of that moment. Clicks take one of three ways: some send a command, some write
 * straight to Settings, and others first go through a helper such as chooseMicrophone or a folder
 * dialog. Plain settings with fixed choices are left to the makers in menuItems, which get the
 * name of the setting.
 */
import { commandSender, sendCommand } from '../../foundation/commands/commandBus'
import { isCommandEnabled } from '../../foundation/commands/commandStates'
import { showOpenDialog } from '../../foundation/dialogs/nativeDialogs'
import { needsLocalAlignerModel } from '../../foundation/settings/alignerLanguages'
import { chooseMicrophone } from '../../foundation/settings/chooseMicrophone'
import {
  getTemporaryRecordingsParentDirectory,
  setTemporaryRecordingsDirectory,
} from '../../foundation/settings/defaultFolders'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import {
  getVoiceModelCodes,
  isFamily,
  type LanguageDialect,
} from '../../foundation/settings/transcriptionLanguages'
import { type LanguageCode, translationLanguageCodes } from '../../resources/languages'
import { strings } from '../../resources/strings'
import {
  type MenuItemTemplate,
  makeSeparator,
  makeSettingsCheckbox,
  makeSettingsRadioGroup,
} from './menuItems'

/**
 * Features that are switched off in channelFeatures spread an empty array, so their entry is
 * absent from the submenu rather than disabled, and no undefined item gets into the list.
 */
export const createSettingsMenu = (): MenuItemTemplate => ({
  label: strings.settings.settings,
  submenu: [
    {
      label: strings.settings.audioInputMenu,
      submenu: [
        ...createInputDevicesRadioGroup(),
        makeSeparator(),
        makeSettingsCheckbox('autoApplyNoiseReduction', strings.settings.autoApplyNoiseReduction),
      ],
    },
    ...(channelFeatures.changeOutputDevices
      ? [{ label: strings.settings.audioOutputMenu, submenu: createOutputDevicesRadioGroup() }]
      : []),
    getScrollingModeMenuTemplate(),
    importOptionsMenu(),
    temporaryRecordingsLocation(),
    getProjectLanguageSubmenu(),
    getTranscriptionLanguageSubmenu(),
    ...(channelFeatures.customPronunciations ? [getManagePronunciationsSubmenu()] : []),
  ],
})

/**
 * The keys of Settings.inputDevices are the device ids and its values the labels. Without devices
 * the result is an empty array, which the caller can spread as it is.
 */
export const createInputDevicesRadioGroup = () =>
  Object.entries(Settings.inputDevices).map(([deviceId, label]) => makeInputDeviceTemplate(deviceId, label))

/**
 * The item is checked only if its id equals the chosen one exactly, so a chosen device that is not
 * in the list leaves this group without a mark. The prefix keeps the id apart from those of the
 * output devices.
 */
export const makeInputDeviceTemplate = (deviceId: string, label: string): MenuItemTemplate => ({
  type: 'radio',
  label,
  id: `input-${deviceId}`,
  checked: Settings.inputDeviceId === deviceId,
  enabled: isCommandEnabled('setInputDevice'),
  // The choice goes through chooseMicrophone and not directly to the setInputDevice command,
  // though that command's state decides whether the item is enabled.
  click: () => chooseMicrophone(deviceId),
})

/**
 * The system's own device comes first, with null as its index. Object.entries gives the other
 * indices as strings, so they are parsed: "2" has to become 2, or the strict comparison with
 * Settings.outputDeviceIndex would never match and the command would get a string.
 */
export const createOutputDevicesRadioGroup = () => [
  makeOutputDeviceTemplate(null, strings.settings.audioOutputSystemDefault),
  ...Object.entries(Settings.outputDevices).map(([index, name]) =>
    makeOutputDeviceTemplate(Number.parseInt(index, 10), name),
  ),
]

/** Without an index it is the system's own device. */
export const makeOutputDeviceTemplate = (index: number | null, label: string): MenuItemTemplate => ({
  type: 'radio',
  label,
  id: `output-${index ?? 'system'}`,
  checked: Settings.outputDeviceIndex === index,
  enabled: isCommandEnabled('setOutputDevice'),
  click: commandSender('setOutputDevice', index),
})

/**
 * Two independent choices share this submenu: how the view follows the play head, and what
 * playback does with a selection. Neighbouring radio items form one group in an Electron menu, so
 * the separator also keeps the two groups apart.
 */
export const getScrollingModeMenuTemplate = (): MenuItemTemplate => ({
  label: strings.settings.playHeadBehavior,
  id: 'scrollingMode',
  submenu: [
    ...makeSettingsRadioGroup('scrollingMode', [
      { value: 'centered', label: strings.settings.playHeadCentered },
      { value: 'paging', label: strings.settings.playHeadPaging },
      { value: 'tracking', label: strings.settings.playHeadTracking },
    ]),
    makeSeparator(),
    ...makeSettingsRadioGroup(
      'playMode',
      [
        { value: 'loopSelection', label: strings.playModes.loopSelection, accelerator: 'CmdOrCtrl+L' },
        {
          value: 'stopAtSelectionEnd',
          label: strings.playModes.stopPlaybackAtSelection,
          accelerator: 'CmdOrCtrl+/',
        },
      ],
      'default',
    ),
  ],
})

/**
 * The radio group and the checkbox edit two different settings: which import mode is selected, and
 * whether the options dialog is shown. The id of the submenu is neither of their names, so look
 * for the stored choice under selectedImportMode.
 */
export const importOptionsMenu = (): MenuItemTemplate => ({
  label: strings.settings.importBehavior,
  id: 'smartSectionOnImport',
  submenu: [
    ...makeSettingsRadioGroup('selectedImportMode', [
      { value: 'singleScene', label: strings.settings.importAsOneScene },
      { value: 'smartScenes', label: strings.settings.importAsSmartScenes },
    ]),
    makeSeparator(),
    makeSettingsCheckbox('showImportOptionsDialog', strings.settings.importAsSmartScenesPromptEveryTime),
  ],
})

/**
 * The radio group sets when old temporary recordings are deleted, and the last item sets the
 * folder they are kept in. The values are the strings that are stored, so renaming one would
 * orphan a choice already saved.
 */
export const temporaryRecordingsLocation = (): MenuItemTemplate => ({
  label: strings.settings.defaultFileStorage,
  submenu: [
    ...makeSettingsRadioGroup('cleanupOldTemporaryRecordings', [
      { value: 'sevendays', label: strings.cleanupTemporaryRecordingsDialog.deleteAfterSevenDays },
      { value: 'immediately', label: strings.cleanupTemporaryRecordingsDialog.deleteImmediately },
      { value: 'never', label: strings.cleanupTemporaryRecordingsDialog.deleteNever },
    ]),
    makeSeparator(),
    {
      label: strings.settings.temporaryRecordingsLocation,
      click: () => {
        // If the present folder can't be found out, the dialog still opens, only without a
        // starting folder. Nothing awaits a menu click, so the catch at the end is the one place
        // where a failing dialog or a failing change of the folder is reported.
        getTemporaryRecordingsParentDirectory()
          .unwrapOr(undefined)
          .then(folder => chooseDirectory(folder, setTemporaryRecordingsDirectory))
          .catch(error => console.error('Unable to choose a folder', error))
      },
    },
  ],
})

/** A cancelled dialog changes nothing. */
export async function chooseDirectory(
  defaultPath: string | undefined,
  setDirectory: (folder: string) => Promise<void>,
): Promise<void> {
  // Only one folder can be picked, because multiple selection is not asked for.
  const { filePaths } = await showOpenDialog({ properties: ['openDirectory'], defaultPath })
  // After a cancelled dialog filePaths is empty and its first element undefined. The await passes
  // a failure of setDirectory on to the caller.
  if (filePaths[0]) await setDirectory(filePaths[0])
}

/**
 * Read once when the module loads, since the table of languages is fixed; the checked marks are
 * worked out later, for each menu.
 */
const projectLanguages = Object.values(translationLanguageCodes)

export const getProjectLanguageSubmenu = (): MenuItemTemplate => ({
  label: strings.settings.projectLanguage,
  submenu: projectLanguages.map(createMenuOptionForProjectLanguage),
})

/**
 * A checkbox by type, but one choice among many: every item compares its code with the same
 * setting. Clicking the language that is already chosen stores it again and does not clear it.
 */
export const createMenuOptionForProjectLanguage = (code: LanguageCode): MenuItemTemplate => ({
  type: 'checkbox',
  label: strings.translation.translateTabLabels[code],
  id: code,
  checked: Settings.projectLanguage === code,
  click: () => {
    Settings.projectLanguage = code
  },
})

/**
 * Languages come in two shapes. A family becomes an entry with its dialects in a submenu, and a
 * language without dialects becomes a single entry that can be clicked directly.
 */
export function getTranscriptionLanguageSubmenu(): MenuItemTemplate {
  // The family's own entry is never checked and has no click handler; the mark and the choice
  // belong to the dialects below it.
  const languages = getVoiceModelCodes().map(
    (language): MenuItemTemplate =>
      isFamily(language)
        ? {
            type: 'checkbox',
            label: language.label,
            id: language.code,
            checked: false,
            submenu: language.dialects.map(createMenuOptionForDialect),
          }
        : createMenuOptionForDialect(language),
  )
  // The separator is added together with the languages, so an empty list leaves the checkbox alone
  // without a stray line below it.
  return {
    label: strings.settings.transcriptionLanguage,
    submenu: [
      makeSettingsCheckbox('transcribeOnImport', strings.settings.transcribeOnImport),
      ...(languages.length > 0 ? [makeSeparator(), ...languages] : []),
    ],
  }
}

/**
 * Serves both the dialects of a family and the languages that stand alone, so both are marked and
 * chosen in the same way.
 */
export const createMenuOptionForDialect = ({ code, label }: LanguageDialect): MenuItemTemplate => ({
  type: 'checkbox',
  label,
  id: code,
  checked: Settings.transcriptionLanguageCode === code,
  click: () => handleSetTranscriptionLanguage(code),
})

/**
 * Stores the code first, then sends installAligner with it if this language needs a local model.
 * For the other languages the assignment is all that happens.
 */
export function handleSetTranscriptionLanguage(code: string): void {
  console.debug(`Setting voice model: ${code}`)
  Settings.transcriptionLanguageCode = code
  // The choice stands without the aligner: transcription works, and the next use asks for the model again.
  if (needsLocalAlignerModel(code)) sendCommand('installAligner', code)
}

export const getManagePronunciationsSubmenu = (): MenuItemTemplate => ({
  label: strings.generateScript.pronunciations.managePronunciations,
  click: () => {
    sendCommand('showPronunciationsModal')
  },
})
