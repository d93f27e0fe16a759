import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { isCommandEnabled } from '../../foundation/commands/commandStates'
import { updateRepeatWordsInTranscript } from '../../model/project/edits/findRepeatPhrases'
import { strings } from '../../resources/strings'
import { runWithDelayedProgress, runWithDelayedProgressAsync } from '../../stores/progressRequests'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import { normalizeProject, normalizeSection } from '../edits/normalizing'
import { alwaysIgnoreFillerWord, ignoreFillerWord, updateRepeatWordsFilter } from '../edits/repeatedWords'
import type { ProjectEditor } from '../ProjectEditor'
import { thenPause } from './thenPause'

const texts = strings.edit

export function createEditCommands(editor: ProjectEditor): CommandHandlers {
  const { editing, script } = editor
  return {
    selectAll: () => runInEitherMode(editor, 'selectAll'),
    toggleScriptingMode: () => script.toggleScriptingMode(),
    findRepeatedWords: () => updateRepeatWordsInTranscript(editor.project),
    updateRepeatWordsFilter: (_event, texts) => updateRepeatWordsFilter(editor.project, texts),
    ignoreFillerWord: () => ignoreFillerWord(editor.project),
    alwaysIgnoreFillerWord: () => alwaysIgnoreFillerWord(editor.project),
    ...thenPause(editor, {
      undo: () => script.inTurn(() => editing.undo()),
      redo: () => script.inTurn(() => editing.redo()),
      cut: () => runInEitherMode(editor, 'cut'),
      copy: () => runInEitherMode(editor, 'copy'),
      paste: () => runInEitherMode(editor, 'paste'),

      deleteSelection: () =>
        runWithDelayedProgress(texts.deleteSelectionProgress, () => editing.deleteSelection()),
      undeletePointConfirmed: (_event, time) => script.runAround(() => editing.undeletePointAtEditTime(time)),
      silenceSelection: () =>
        runWithDelayedProgress(texts.silenceSelectionProgress, () => editing.silenceSelection()),
      unsilenceSelection: () =>
        runWithDelayedProgress(texts.unsilenceSelectionProgress, () => editing.unsilenceSelection()),
      insertSilenceBefore: () => script.runAround(() => editing.insertSilence('before')),
      insertSilenceAfter: () => script.runAround(() => editing.insertSilence('after')),
      replaceSelection: (_event, text) => script.runAround(() => editing.replaceSelectedWord(text)),
      splitSelectedWord: () => script.runAround(() => editing.splitSelectedWord()),

      normalizeAll: () =>
        runWithDelayedProgressAsync(texts.normalizeProgress, () => normalizeProject(editor.project)),
      normalizeSection: () =>
        runWithDelayedProgressAsync(texts.normalizeProgress, () => normalizeSection(editor.project)),

      deleteFillerWords: () => script.runAround(() => editing.onDeleteAllFillerWords()),
      silenceFillerWords: () => editing.onSilenceAllFillerWords(),
      silencePauses: () => editing.onSilenceAllPauses(),
      shortenPauses: (_event, longerThanSeconds, targetSeconds) =>
        script.runAround(() => editing.onShortenPauses(longerThanSeconds, targetSeconds)),
    }),
  }
}

function runInEitherMode(
  { editing, script }: ProjectEditor,
  command: 'cut' | 'copy' | 'paste' | 'selectAll',
): void {
  if (!getUiOptionsState().scriptingMode) editing[command]()
  else if (command === 'paste') script.paste()
  else script.invoke(command)
}

/** While a text field has the keyboard, the commands aren't enabled, and the event is the field's. */
export function listenToClipboardEvents(editor: ProjectEditor): () => void {
  const listening = new AbortController()
  for (const command of ['cut', 'copy', 'paste'] as const) {
    const listener = () => isCommandEnabled(command) && runInEitherMode(editor, command)
    window.addEventListener(command, listener, { signal: listening.signal })
  }
  return () => listening.abort()
}
