import type { VerboloProject } from '../../VerboloProject'

/** The engine got a track for each kind of media. */
export function upgradeToSeparateTracks(project: VerboloProject): void {
  const { audioModel, transcriptModel } = project
  transcriptModel.sectionsModel.removeSectionAtTime(0)
  transcriptModel.sectionsModel.removeParagraphAtTime(0)
  audioModel.upgradeFromSimpleTrack()
  mergeRepeatedItems(project)
}

/** Cuts inside a word had left it several times in a row. */
function mergeRepeatedItems({ transcriptModel }: VerboloProject): void {
  const ids = new Set<string>()
  for (const { id, start } of transcriptModel.updateTranscriptFromFenra(false).items) {
    if (ids.has(id)) transcriptModel.mergeWordIntoPreviousWord(start.editTime)
    ids.add(id)
  }
  transcriptModel.updateTranscriptFromFenra(false)
}
