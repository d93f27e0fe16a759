// Captions of the application menu, the in-window menu bar and the context menus.
import { pluralize } from './pluralize'

export const menuStrings = {
  macAppMenu: {
    about: (appName: string) => `About ${appName}`,
    hide: (appName: string) => `Hide ${appName}`,
    quit: 'Quit',
  },
  file: {
    file: 'File',
    newProject: 'New Project…',
    openProject: 'Open Project…',
    openRecent: 'Open Recent',
    clearRecent: 'Clear Menu',
    saveProject: 'Save',
    saveProjectAs: 'Save As…',
    saveSyncedProject: 'Save and Sync',
    saveSyncedProjectAs: 'Save Unlinked Copy…',
    export: 'Export',
    exportAudio: 'Export…',
    exportScript: 'Export Script…',
    exportToKelvista: 'Export to Kelvista…',
    exportCaptions: 'Export Captions…',
    exportSelection: 'Export Selection',
    exportAudioSelection: 'Export Selection…',
    exportAudioSection: 'Export Section as Audio…',
    exportScriptSelection: 'Export Selection as Script…',
    transcribeProject: 'Transcribe Project',
    postProcessProjectTranscript: 'Post Process Project Transcript',
    transcribeSelection: 'Transcribe Selection',
    postProcessProjectTranscriptSelection: 'Post Process Transcript Selection',
    terminateKelvistaSyncSession: 'Unlink from Kelvista',
    selectFolder: 'Select Folder',
  },
  edit: {
    edit: 'Edit',
    undo: 'Undo',
    redo: 'Redo',
    cut: 'Cut',
    copy: 'Copy',
    paste: 'Paste',
    selectAll: 'Select All',
    deleteSelection: 'Delete Selection',
    silenceSelection: 'Silence Selection',
    unsilenceSelection: 'Unsilence Selection',
    silencePauses: 'Silence All Pauses',
    shortenPauses: 'Shorten All Pauses…',
    splitWord: 'Split at Playhead',
    insertSilenceBefore: 'Insert Silence Before',
    insertSilenceAfter: 'Insert Silence After',
    editTranscriptionTiming: 'Edit Transcription Timing',
    confirmTranscriptionTiming: 'Confirm Transcription Timing',
    jumpTo: 'Jump To',
    jumpToPreviousEdit: 'Jump to Previous Edit',
    jumpToNextEdit: 'Jump to Next Edit',
    normalizeVolume: 'Normalize Volume',
    autoNormalizeOnImport: 'Auto-Normalize on Import',
    normalizeAll: 'Normalize All',
    normalizeSection: 'Normalize Section',

    // Shorter captions for context menus
    deleteSelectionContext: 'Delete',
    silenceSelectionContext: 'Silence',
    unsilenceSelectionContext: 'Unsilence',
    ignoreFillerWord: 'Ignore Suggestion',
    alwaysIgnoreFillerWord: 'Always Ignore This Repeated Word',
    customWord: 'Custom Word…',
    customWordCombine: 'Combine into Custom Word…',

    // Progress
    silenceSelectionProgress: 'Silencing selection...',
    unsilenceSelectionProgress: 'Unsilencing selection...',
    deleteSelectionProgress: 'Deleting selection...',
    normalizeProgress: 'Normalizing audio...',

    wordCount: {
      wordCountMenuOption: 'Get Word Count',
      selectionWordCountMenuOption: 'Get Selection Word Count',
      header: 'Word Count',
      wordCount: (mode: string, wordCount: number, characterCount: number) =>
        `There ${wordCount > 1 ? 'are' : 'is'} ${wordCount} ${pluralize('word', wordCount)}/${characterCount} ${pluralize('character', characterCount)} in your ${mode}.`,
    },
    nonTranscribedSections: {
      transcribeNonTranscribedSectionButton: 'Transcribe',
      incompleteTranscriptFlyout: {
        title: 'Transcription Error',
        body: 'Parts of your transcription may be inaccurate or incomplete',
        retryButton: 'Retry Transcription',
      },
      // For a section whose words don't fit into the time they cover.
      incompleteTranscriptFlyoutWithTranscriptScrunch: {
        title: 'Transcription Error',
        body: 'This section of your transcription may be inaccurate or incomplete.',
        okayButton: 'OK',
      },
    },
  },
  view: {
    view: 'View',
    toggleFullScreen: 'Toggle Full Screen',
    toggleDevTools: 'Toggle Developer Tools',
  },
  window: {
    window: 'Window',
    minimize: 'Minimize',
    close: 'Close',
  },
}
