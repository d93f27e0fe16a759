import { isSign } from '../../../model/project/edits/scriptPositions'
import { keepsErasedSound } from '../../../model/project/sentencesToSpeak'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { EDITING_PLACEHOLDER_TEXT } from '../../../model/transcript/itemTexts'
import { getSectionItems } from '../../../model/transcript/sections/ScriptSection'
import { type ScriptPosition, stepLetter } from '../../../model/transcript/selection/scriptCursor'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { startOfItem } from '../cursor'

/** Takes the character before (-1) or behind (1) the cursor out of its item. A recorded word keeps its sound. */
export function eraseLetter(project: VerboloProject, cursor: ScriptPosition, side: -1 | 1): ScriptPosition {
  const { wordIndex, letterIndex } = cursor
  const item = project.transcript.items[wordIndex]
  if (shouldRemoveTtsSection(project, item)) return removeFirstSection(project)
  if (shouldDeleteWithNoUndeleteFinalTranscriptItem(project, item))
    return removeItem(project, item, startOfItem(0))

  const edges = isSign(item)
    ? [0, item.displayText.length]
    : [letterIndex, stepLetter(item, letterIndex, side)]
  const before = item.displayText.slice(0, Math.min(...edges))
  const text = before + item.displayText.slice(Math.max(...edges))
  project.update(() => {
    if (text) project.wordEdits.replaceWordText(item, text)
    else emptyItem(project, item, side < 0)
  })
  // A mark that is now at the word's end has become an item of its own.
  const { length } = project.transcript.items[wordIndex].displayText
  return before.length > length
    ? { wordIndex: wordIndex + 1, letterIndex: before.length - length }
    : { wordIndex, letterIndex: before.length }
}

function emptyItem(project: VerboloProject, item: TranscriptItem, mayForgetText: boolean): void {
  // Without an old text it counts as an empty place, not as a deleted word.
  const lastText = keepsErasedSound(project, item) || !mayForgetText ? item.lastText : ''
  project.transcriptModel.addItem(
    item.modifiedCopyWithNewId({ text: EDITING_PLACEHOLDER_TEXT, lastText, isTranscribed: true }),
  )
}

/** With its time, and without an undelete point. */
export function removeItem(
  project: VerboloProject,
  item: TranscriptItem,
  cursor: ScriptPosition,
): ScriptPosition {
  project.audioEdits.rippleDeleteWithNoUndelete(item.start.editTime, item.end.editTime)
  return cursor
}

export function removeFirstSection(project: VerboloProject): ScriptPosition {
  const [section] = project.transcriptModel.sectionsModel.sections
  const end = getSectionItems(section).at(-1)?.end.editTime ?? 0
  project.update(() => {
    if (section.ttsData) project.audioModel.removeSpeechPointsInRange(section.startTime, end)
    project.audioEdits.rippleDeleteWithNoUndelete(section.startTime, end)
  })
  return startOfItem(0)
}

/** The last letter of generated speech in the first scene takes that speech along. */
export function shouldRemoveTtsSection(
  { transcript, transcriptModel }: VerboloProject,
  item: TranscriptItem,
): boolean {
  const [section] = transcriptModel.sectionsModel.sections
  if (item !== transcript.first || item.displayText.length !== 1 || !section?.ttsData) return false
  return getSectionItems(section).every((other, index) => index === 0 || other.isPlaceholder)
}

/** Erasing all that was ever typed gives an empty project again. */
const shouldDeleteWithNoUndeleteFinalTranscriptItem = (project: VerboloProject, item: TranscriptItem) =>
  project.undeletePoints.length === 0 &&
  item.scriptOnly &&
  project.transcript.length === 1 &&
  item.displayText.length === 1
