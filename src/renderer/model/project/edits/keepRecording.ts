// Recorded words can come into a scene of generated speech. To its voice they look like changed sentences, which it would
// speak again in the recording's place. So they are noted as spoken.
import type { EditTime } from '../../../../engine/times'
import { getSectionItems } from '../../transcript/sections/ScriptSection'
import { createSentenceHashesForPart } from '../../transcript/speech/sentenceHashes'
import type { TranscriptItem } from '../../transcript/TranscriptItem'
import type { EditedProject } from './EditedProject'

/** Inside a change, when recorded words stand there. */
export function keepRecording(project: EditedProject, start: EditTime, end = Number.POSITIVE_INFINITY): void {
  const { sectionsModel } = project.transcriptModel
  if (!sectionsModel.getSectionKeyframeDataAtTime(start).ttsData) return
  project.refreshTranscript()
  const scene = sectionsModel.sections.findLast(({ startTime }) => startTime <= start)
  const isRecorded = ({ start: { editTime } }: TranscriptItem) => start <= editTime && editTime < end
  const items = scene ? getSectionItems(scene) : []
  if (!scene?.ttsData || !items.some(isRecorded)) return
  const sentenceHashes = createSentenceHashesForPart(scene, items, isRecorded)
  sectionsModel.modifySectionData(start, 'ttsData', { ...scene.ttsData, sentenceHashes })
  if (!scene.avatarData) return
  // Its video lacks these words.
  sectionsModel.modifySectionData(start, 'avatarData', { ...scene.avatarData, shouldRegenerate: true })
}

/** Runs an edit that may take a scene's start away, so that what stood at `end` joins what is before `start`. */
export function joinWithRecording(
  project: EditedProject,
  start: EditTime,
  end: EditTime,
  edit: () => void,
): void {
  const { sectionsModel } = project.transcriptModel
  const mayJoin = (sectionsModel.getCurrentSectionStartTime(end) ?? 0) >= start
  const isRecorded = mayJoin && !sectionsModel.getSectionKeyframeDataAtTime(end).ttsData
  edit()
  if (isRecorded) keepRecording(project, start)
}
