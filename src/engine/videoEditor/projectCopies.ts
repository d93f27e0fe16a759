// Projects as the video editor reads them. Media paths are relative to the base folder where they lie inside it.
import { projectData } from '../project/file/writeProjectJson'
import type { ProjectContent } from '../project/history/ProjectState'
import type { SourceTable } from '../project/sources/SourceTable'
import type { Clip, Clips } from '../project/timeline/Clips'

/**
 * The older layout, which knows only tracks of clips. Beside the `metadata` and the `sourceBin` of a project file it
 * has `tracks.sound` and `tracks.pictures`: lists of `{ start, duration, source, offset, … }` in edit units, without
 * what is silent or black. `source` is a `number` in the source bin.
 */
export function writeBackwardCompatibleJson(
  content: ProjectContent,
  sources: SourceTable,
  baseFolder: string,
): string {
  const { timeline: _, ...project } = projectData(content, sources, baseFolder)
  const { sound, pictures, canvas } = content.timeline
  const tracks = { sound: listClips(sound), pictures: listClips(pictures) }
  return JSON.stringify({ ...project, format: 'tracks-1', duration: sound.duration, canvas, tracks })
}

/** Takes the place of rendered media: the video editor plays it itself, so it needs all that a project file holds. */
export function writeAssetJson(content: ProjectContent, sources: SourceTable, baseFolder: string): string {
  const { duration } = content.timeline.sound
  return JSON.stringify({ format: 'asset-1', duration, project: projectData(content, sources, baseFolder) })
}

function listClips<C extends Clip>(clips: Clips<C>): object[] {
  const list: object[] = []
  clips.forEach((clip, start, end) => {
    if (clip.source !== null) list.push({ start, duration: end - start, ...clip })
  })
  return list
}
