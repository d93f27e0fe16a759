import { setCommandStatesOrEnabledToState } from '../../foundation/commands/commandStates'
import type { CommandState, MainCommandName } from '../../foundation/commands/commandTable'

/** All that decides whether a command may run. */
export interface EditorFacts {
  isStopped: boolean
  isRecording: boolean
  isPlaying: boolean
  isScripting: boolean
  isTranscribing: boolean
  isImporting: boolean
  hasModal: boolean
  /** A dialog, the search field, the create flyout or a scene's title has the keyboard. */
  isInputFocused: boolean

  isEmpty: boolean
  hasWords: boolean
  hasVideo: boolean
  hasUndeletePoints: boolean
  isLinked: boolean
  canUndo: boolean
  canRedo: boolean
  canPaste: boolean
  totalFillerWords: number
  nonSilentFillerWords: number
  totalPauses: number
  nonSilentPauses: number

  hasSelection: boolean
  hasScriptSelection: boolean
  selectsSilence: boolean
  selectsNonSilence: boolean
  selectsIgnorableRepeats: boolean

  isAtStart: boolean
  isAtEnd: boolean
  isAtWordBoundary: boolean
  isAtSceneStart: boolean
}

type Rule = [state: CommandState | boolean, ...commands: MainCommandName[]]

/** A state, then the commands that get it. Commands that aren't named keep theirs. */
export function updateCommands(facts: EditorFacts): void {
  const { isStopped, isPlaying, isScripting, isTranscribing, isInputFocused, hasSelection } = facts
  const hasContent = isStopped && !facts.isEmpty
  const canEdit = hasContent && !isInputFocused
  const canEditSelection = isStopped && hasSelection && !isInputFocused
  const canJump = canEdit && !isScripting
  const canRecord = !isPlaying && !isInputFocused && !isScripting
  const orTextField = (isEnabled: boolean) => (isInputFocused ? 'role' : isStopped && isEnabled)

  const rules: Rule[] = [
    [orTextField(facts.canUndo), 'undo'],
    [orTextField(facts.canRedo), 'redo'],
    [orTextField(isScripting ? facts.hasScriptSelection : hasSelection), 'cut', 'copy'],
    [orTextField(isScripting || facts.canPaste), 'paste'],
    [orTextField(!facts.isEmpty), 'selectAll'],

    [canEditSelection && !isScripting, 'deleteSelection'],
    [canEditSelection, 'replaceSelection', 'promptReplaceSelection', 'normalizeSection'],
    [canEditSelection && facts.hasWords, 'insertSilenceBefore', 'insertSilenceAfter'],
    [canEditSelection && facts.selectsNonSilence, 'silenceSelection'],
    [canEditSelection && facts.selectsSilence, 'unsilenceSelection'],
    [hasContent && !isPlaying && !facts.isAtWordBoundary, 'splitSelectedWord'],
    [canJump && !isPlaying && !facts.isAtSceneStart && !facts.isAtEnd, 'splitSceneAtPlayhead'],
    [canEdit, 'normalizeAll'],
    // A take goes in at the time where it began, which these would give to other words.
    [isStopped, 'addSceneAtIndex', 'addSceneBeforeIndex', 'addSceneAfterIndex', 'deleteScene'],
    [isStopped, 'undeletePointConfirmed'],

    [canEdit && facts.nonSilentPauses > 0, 'silencePauses'],
    [canEdit && facts.totalPauses > 0, 'promptShortenPauses'],
    [canEdit && facts.totalFillerWords > 0, 'deleteFillerWords'],
    [canEdit && facts.nonSilentFillerWords > 0, 'silenceFillerWords'],
    [hasContent, 'findRepeatedWords'],
    [facts.selectsIgnorableRepeats, 'ignoreFillerWord', 'alwaysIgnoreFillerWord'],
    [hasContent && !facts.hasModal, 'showFindPanel', 'showFindPanelWithReplace'],
    [!facts.isEmpty, 'getWordCount'],
    [hasSelection || (isScripting && facts.hasScriptSelection), 'getSelectionWordCount'],

    [isStopped && !isScripting, 'nudgeSelectionLeft', 'nudgeSelectionRight', 'nudgeSelectionUp'],
    [isStopped && !isScripting, 'nudgeSelectionDown', 'selectionMoveUp', 'selectionMoveDown'],
    [isStopped && !isScripting, 'selectionMovePreviousWord', 'selectionMoveNextWord'],

    [hasContent && !isScripting && !isPlaying, 'play'],
    [hasContent && !isScripting, 'togglePlayPause'],
    [isPlaying, 'pause'],
    [canJump && (isPlaying || !facts.isAtStart), 'jumpToStart'],
    [canJump && (isPlaying || !facts.isAtEnd), 'jumpToEnd'],
    [canJump && !isPlaying && facts.hasUndeletePoints, 'jumpToPreviousEdit', 'jumpToNextEdit'],
    [!isPlaying, 'setOutputDevice'],

    [canRecord && isStopped, 'record'],
    [canRecord, 'toggleRecording'],
    [facts.isRecording, 'stopRecording'],
    [isStopped, 'setInputDevice'],
    // The menu is above the progress of other work, which would move the sound from under the words.
    [hasContent && !facts.hasModal, 'transcribeProject', 'postProcessProjectTranscript'],
    [canEdit && hasSelection, 'transcribeSelection', 'postProcessProjectTranscriptSelection'],

    [hasContent && !isTranscribing && !isScripting, 'toggleWaveform'],
    [isStopped && !isTranscribing && !isScripting && !isPlaying, 'toggleSceneBar'],
    [facts.hasVideo, 'toggleVideoPreview'],
    [isStopped, 'togglePropertiesPanel'],
    [isStopped && !isPlaying && !isTranscribing, 'toggleScriptingMode'],
    [isStopped && !isPlaying && !isTranscribing && !facts.isImporting && !facts.hasModal, 'navigate'],

    [isStopped, 'newProject', 'promptOpenFile', 'openFile', 'saveFile', 'saveAsFile', 'loadVstFromFile'],
    [isStopped && !facts.isImporting, 'importFile', 'importFileForScene'],
    [hasContent, 'promptExportAudio', 'showKelvistaExportOptions'],
    [hasContent && hasSelection, 'promptExportAudioSelection'],
    [!facts.isEmpty, 'showExportCaptionsModal'],
    [isStopped && facts.hasWords, 'exportTranscript'],
    [isStopped && facts.hasWords && hasSelection, 'exportTranscriptSelection'],
    [isStopped && facts.hasWords && facts.isLinked, 'terminateKelvistaSyncSession'],
  ]
  const states = rules.flatMap(([state, ...commands]) =>
    commands.map((command): [MainCommandName, CommandState | boolean] => [command, state]),
  )
  setCommandStatesOrEnabledToState(...states)
}
