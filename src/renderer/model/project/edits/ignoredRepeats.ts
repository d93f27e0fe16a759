// Some words are meant to be said twice. The project remembers these by their ids.
import type { TranscriptItem } from '../../transcript/TranscriptItem'
import type { KelvistaModel } from '../engine/KelvistaModel'
import type { ProjectMetadata } from '../metadata/ProjectMetadata'

interface IgnoringProject {
  readonly audioModel: KelvistaModel
  readonly metadata: Pick<ProjectMetadata, 'getMeta' | 'setMetaValue'>
}

export function getIgnoreRepeatedWordsIdsForThisProject({
  metadata,
}: Pick<IgnoringProject, 'metadata'>): string[] {
  const stored = metadata.getMeta('ignoreRepeatedWordsId')
  try {
    const ids = stored ? JSON.parse(stored) : []
    return Array.isArray(ids) ? ids : []
  } catch (error) {
    console.warn('Cannot read the words that may repeat', error)
    return []
  }
}

/** Inside a change. Ids that words no longer have stay: what was deleted or copied can come back with them. */
export function ignoreRepeatedWords(project: IgnoringProject, ids: readonly string[]): void {
  const all = new Set([...getIgnoreRepeatedWordsIdsForThisProject(project), ...ids])
  project.metadata.setMetaValue('ignoreRepeatedWordsId', JSON.stringify([...all]), true)
}

/** Inside a change, after the words have got new ids. */
export function ignoreUnderNewIds(
  project: IgnoringProject,
  words: readonly Pick<TranscriptItem, 'id' | 'start'>[],
): void {
  const ignored = new Set(getIgnoreRepeatedWordsIdsForThisProject(project))
  if (ignored.size === 0) return
  const { transcription } = project.audioModel.csProject
  const renewed = words.filter(({ id }) => ignored.has(id))
  const newIds = renewed.map(({ start }) => JSON.parse(transcription.valueAtTime(start.editTime)).id)
  if (newIds.length > 0) ignoreRepeatedWords(project, newIds)
}
