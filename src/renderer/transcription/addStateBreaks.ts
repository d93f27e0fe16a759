import type { EditTime } from '../../engine/times'
import type { VerboloProject } from '../model/project/VerboloProject'
import { getSectionItems, type SectionKeyframeData } from '../model/transcript/sections/ScriptSection'
import type { TranscriptionResult } from './TranscriptionResult'

type State = Pick<TranscriptionResult, 'didTranscribe'> &
  Partial<Pick<TranscriptionResult, 'hasTranscriptScrunch'>>

/**
 * Breaks the scenes that reach out of a range if its transcription ended in another state than theirs.
 * So the prompt to transcribe stands beside just the sound without words. For use inside a change, before the range gets
 * its words and the scenes in it their state.
 */
export function addStateBreaks(project: VerboloProject, start: EditTime, end: EditTime, state: State): void {
  project.refreshTranscript()
  // A scene that holds the whole range has its old state on both sides.
  for (const time of [end, start]) {
    if (isInsideOtherScene(project, time, state)) breakScene(project, time)
  }
}

function isInsideOtherScene(project: VerboloProject, time: EditTime, state: State): boolean {
  const { sectionsModel } = project.transcriptModel
  if (time >= project.durationEditTime || sectionsModel.hasSectionAtTime(time)) return false
  const start = sectionsModel.getCurrentSectionStartTime(time)
  const scene = sectionsModel.sections.find(({ startTime }) => startTime === start)
  // There is nothing to transcribe in a scene that nobody has spoken yet.
  return !!scene && differs(scene, state) && !getSectionItems(scene).every(item => item.scriptOnly)
}

/** The words of a voice are known, whatever is heard in it. */
const differs = (scene: SectionKeyframeData, { didTranscribe, hasTranscriptScrunch }: State) =>
  !scene.ttsData &&
  (!!scene.isTranscribed !== didTranscribe || !!scene.hasTranscriptScrunch !== !!hasTranscriptScrunch)

function breakScene({ audioEdits, transcriptModel }: VerboloProject, time: EditTime): void {
  const { sectionsModel } = transcriptModel
  audioEdits.splitWordAround(time)
  sectionsModel.addSectionAtTime(time)
  sectionsModel.removeSectionTitleAtTime(time)
}
