import type { VerboloProject } from '../../VerboloProject'

/** Scenes got keyframes of their own. Before, each word named the one that it was in. */
export function moveSectionDataToFenraKeyframes({ transcriptModel }: VerboloProject): void {
  const { sectionsModel } = transcriptModel
  let lastId: unknown
  for (const { time, value } of transcriptModel.getRawTranscriptData()) {
    const { paragraphId } = JSON.parse(value) as { paragraphId?: string }
    if (!paragraphId || paragraphId === lastId) continue
    sectionsModel.addSectionAtTime(time)
    lastId = paragraphId
  }
  if (!sectionsModel.hasSectionAtTime(0)) sectionsModel.addSectionAtTime(0)
}
