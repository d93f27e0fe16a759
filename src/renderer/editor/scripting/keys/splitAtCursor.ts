import { isSign } from '../../../model/project/edits/scriptPositions'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { getCursorTime, splitWordAtLetter } from '../../../model/transcript/lines/splitWordAtLetter'
import type { ScriptPosition } from '../../../model/transcript/selection/scriptCursor'
import { startOfItem } from '../cursor'

/** Each word that is typed in front of another takes a share of its time, until none would be left. */
const SHORTEST_HALF_IN_SECONDS = 0.02

export function isInsideWord(
  { transcript }: VerboloProject,
  { wordIndex, letterIndex }: ScriptPosition,
): boolean {
  const item = transcript.items[wordIndex]
  return letterIndex > 0 && letterIndex < item.displayText.length && !isSign(item)
}

/** Cuts a word and its sound in two, and returns the start of the second half. */
export function splitAtCursor(project: VerboloProject, cursor: ScriptPosition): ScriptPosition {
  const item = project.transcript.items[cursor.wordIndex]
  const countBefore = project.transcript.length
  const cut = getCursorTime(item, cursor.letterIndex)
  const shorterHalf = Math.min(cut - item.start.editTime, item.end.editTime - cut)
  // With a share of a voice's sound, a sentence typed in front of another would pass for spoken.
  const hasVoice = project.transcriptModel.sectionsModel.hasVoiceAt(item.start.editTime)
  project.update(() => {
    if (hasVoice || shorterHalf < project.editIndex(SHORTEST_HALF_IN_SECONDS))
      moveIntoTypedWord(project, cursor)
    else project.transcriptModel.splitItemAtLetter(item, cursor.letterIndex)
  })
  return startOfItem(cursor.wordIndex + project.transcript.length - countBefore)
}

/** The first half gets time of its own. */
function moveIntoTypedWord(project: VerboloProject, { wordIndex, letterIndex }: ScriptPosition): void {
  const { wordEdits } = project
  const pieces = splitWordAtLetter(project.transcript.items[wordIndex], letterIndex).map(({ text }) => text)
  wordEdits.insertPlaceholderWordAtIndex(wordIndex, false)
  const [placeholder, item] = project.transcript.items.slice(wordIndex, wordIndex + 2)
  project.transcriptModel.addItem(item.modifiedCopyWithNewId({ text: pieces.at(-1) }))
  wordEdits.replaceWordsWithExistingBoundaries([placeholder], pieces.slice(0, -1).join(' '))
}
