// The settings menu and the filler-word settings.
import { hesitationsforLanguage } from '../languages'

export const settingsStrings = {
  settings: {
    settings: 'Settings',
    settingsMenuOption: 'Settings…',
    playHeadBehavior: 'Playback Behavior',
    playHeadCentered: 'Centered',
    playHeadTracking: 'Tracking',
    playHeadPaging: 'Paging',
    importBehavior: 'Import Behavior',
    importAsOneScene: 'Import as One Scene',
    importAsSmartScenes: 'Import as Smart Scenes',
    importAsSmartScenesPromptEveryTime: 'Prompt Every Time',
    audioInputMenu: 'Audio Input',
    audioOutputMenu: 'Audio Output',
    audioOutputSystemDefault: 'Same as System',
    autoApplyNoiseReduction: 'Auto-Apply Noise Reduction',
    defaultFileStorage: 'Temporary Recordings Storage',
    temporaryRecordingsLocation: 'Temporary Recordings Location...',
    transcriptionLanguage: 'Transcription Language',
    projectLanguage: 'Project Language',
    transcribeOnImport: 'Transcribe Audio on Import',

    fillerWords: {
      title: 'Filler Words',
      repeatsOnly: 'Repeated Words only',
      both: 'Both Hesitations and Repeated Words',
      filterHeader: 'Always ignore these repeated words',
      filterPlaceholder: 'Enter a word or phrase',
      addButtonLabel: 'Add',
      addButtonTooltip: 'Add to filter list',
      hesitationsOnly: (lang?: string | null) =>
        `Hesitations only (${hesitationsforLanguage(lang).join(', ')})`,

      // An explanation, then two examples: a highlighted repeat and the sentence after it.
      hoverPopupLine1: 'Find repeated words and phrases (up to 3 words in length) to silence or remove.',
      hoverPopupSpan1: 'Today',
      hoverPopupLine2: 'today is a great day.',
      hoverPopupSpan2: 'Today is a',
      hoverPopupLine3: 'Today is a great day.',
    },
  },
}
