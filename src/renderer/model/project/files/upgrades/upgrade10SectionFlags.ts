import type { EditTime } from '../../../../../engine/times'
import type { VerboloProject } from '../../VerboloProject'

/** Scenes got to know whether they are transcribed and aligned. */
export function setIsTranscribedAndIsAlignedForSectionKeyframes(project: VerboloProject): void {
  const { transcriptModel } = project
  const transcribed = new Set(transcriptModel.getSectionTimesWithTranscriptByScanning())
  for (const time of transcriptModel.sectionsModel.getSectionTimes()) {
    const isTranscribed = transcribed.has(time)
    updateSectionKeyframeFlags(project, time, isTranscribed, isTranscribed)
  }
}

function updateSectionKeyframeFlags(
  { transcriptModel: { sectionsModel } }: VerboloProject,
  sectionStart: EditTime,
  isTranscribed: boolean,
  isAligned: boolean,
): void {
  const data = sectionsModel.getSectionKeyframeDataAtTime(sectionStart)
  console.info('Updating section flags', sectionStart, isTranscribed, isAligned)
  sectionsModel.modifySectionAtTime(sectionStart, { ...data, isTranscribed, isAligned })
}
