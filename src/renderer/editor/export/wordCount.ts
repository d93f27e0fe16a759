import { closeDialog, type Dialog, showInfoDialog } from '../../foundation/dialogs/inWindowDialogs'
import type { CurrentProject } from '../../model/project/CurrentProject'
import { getOrderedPositions } from '../../model/transcript/selection/ScriptSelection'
import type { ScriptPosition } from '../../model/transcript/selection/scriptCursor'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { strings } from '../../resources/strings'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'

interface WordCount {
  words: number
  characters: number
}

/** With `letters`, the first item counts from the one position on, and the last up to the other. */
export function getWordCount(
  items: readonly TranscriptItem[],
  letters?: [start: ScriptPosition, end: ScriptPosition],
): WordCount {
  const count = { words: 0, characters: 0 }
  items.forEach(({ displayText, isGap, isPlaceholder, isPunctuation }, index) => {
    const from = letters && index === 0 ? letters[0].letterIndex : 0
    const to = letters && index === items.length - 1 ? letters[1].letterIndex : displayText.length
    if (isGap || isPlaceholder || isPunctuation || to <= from) return
    count.words++
    count.characters += to - from
  })
  return count
}

export const displayWordCount = ({ transcript }: CurrentProject) =>
  showWordCount('project', getWordCount(transcript.items))

export function displaySelectionWordCount({ transcript, selectionManager }: CurrentProject) {
  const { scriptingMode, scriptingSelection } = getUiOptionsState()
  const letters = scriptingMode && getOrderedPositions(scriptingSelection)
  const count = letters
    ? getWordCount(transcript.items.slice(letters[0].wordIndex, letters[1].wordIndex + 1), letters)
    : getWordCount(selectionManager.getSelectedWords())
  return showWordCount('selection', count)
}

let shownCount: Dialog | undefined

async function showWordCount(mode: 'project' | 'selection', { words, characters }: WordCount): Promise<void> {
  const texts = strings.edit.wordCount
  // The menu lies above the dialogs, and may ask for it again.
  if (shownCount) closeDialog(shownCount)
  shownCount = showInfoDialog(texts.header, {
    subtitle: texts.wordCount(mode, words, characters),
    buttonOptions: [{ id: 'ok', text: strings.ok, textColor: 'yellow' }],
  })
  await shownCount
}
