import { readFile } from '../../../foundation/system/files'
import { Transcript } from '../../transcript/Transcript'
import type { SavedTranscriptItem } from '../../transcript/TranscriptItem'
import type { VerboloProject } from '../VerboloProject'

/** The words of a project file that has them in a file of their own; null when that can't be read. */
export async function readTranscript(paths: readonly string[]): Promise<SavedTranscriptItem[] | null> {
  for (const path of paths) {
    try {
      const items: unknown = JSON.parse(await readFile(path))
      if (Array.isArray(items)) return items
    } catch (error) {
      console.warn('readTranscript failed', path, error)
    }
  }
  return null
}

/** Writes words that were saved beside the engine's project into it, where they are today. */
export function upgradeTranscriptToFenraModelIfNeeded(
  project: VerboloProject,
  items: readonly SavedTranscriptItem[],
): void {
  console.info('Filling media gaps')
  project.audioModel.fillGapsWithSilentMedia()
  console.info('Upgrading transcript to Fenra model')
  project.transcriptModel.transcript = Transcript.fromSavedItems(items.filter(isWhole), project.editRate)
  project.transcriptModel.writeTranscriptToFenraModel()
  project.clearUndoStack()
  project.updateTimeStamp(true)
}

/** A damaged word keeps nobody from the rest of the project. */
const isWhole = (item: Partial<SavedTranscriptItem> | null) =>
  typeof item?.text === 'string' && Number.isFinite(item.start) && Number.isFinite(item.end)
