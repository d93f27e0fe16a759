import type { Effect } from '../effects/Effect'
import type { ProjectContent } from '../history/ProjectState'
import { pathFromFolder } from '../sources/mediaPaths'
import type { SourceTable } from '../sources/SourceTable'
import { UsedSources } from '../sources/UsedSources'
import type { Clip, Clips } from '../timeline/Clips'
import type { DeletionPoint } from '../timeline/DeletionPoint'
import type { Excerpt } from '../timeline/Excerpt'
import type { Keyframes } from '../timeline/Keyframes'
import type { PictureClip, SoundClip, Timeline } from '../timeline/Timeline'
import type { VolumeSpan } from '../volume/volumeLine'

/**
 * Raise it when older versions of the application could no longer read the files, and teach `readProjectJson` both.
 * Other programs and our own clean-up of media read `authoringClientName`, `sourceBin` and `metadata`.
 */
export const FORMAT = 2

export function writeProjectJson(content: ProjectContent, sources: SourceTable, baseFolder: string): string {
  return JSON.stringify(projectData(content, sources, baseFolder))
}

export function projectData(content: ProjectContent, sources: SourceTable, baseFolder: string) {
  const { numbers } = new UsedSources().add(content.timeline)
  const sourceBin = Array.from(sources.entries())
    .filter(([number]) => numbers.has(number))
    .map(([number, { path, version: _, ...info }]) => ({
      src: pathFromFolder(baseFolder, path),
      number,
      ...info,
    }))
  return {
    format: FORMAT,
    authoringClientName: content.author ?? undefined,
    metadata: Object.fromEntries(content.metadata),
    sourceBin,
    editRate: content.editRate,
    sampleRate: content.sampleRate,
    timeline: timelineData(content.timeline),
  }
}

// Rows in place of objects: hours of speech hold tens of thousands of them.
function timelineData(timeline: Timeline) {
  // Points stand in one list, and their place in it stands for them: one inside the other, they can lie deeper than
  // calls and JSON can go. The list grows on the way, so a point comes after the one that holds it.
  const points: DeletionPoint[] = []
  const enlist = (point: DeletionPoint) => points.push(point) - 1
  const media = mediaData(timeline, enlist)
  const deletions: object[] = []
  for (const { removed, ...point } of points) {
    deletions.push({
      ...point,
      removed: { ...mediaData(removed, enlist), volume: volumeSpanData(removed.volume) },
    })
  }
  return {
    ...media,
    deletions,
    volume: keyframeRows(timeline.volume, ({ left, right }) => [left, right]),
    effects: timeline.effects.map(effectData),
    canvas: timeline.canvas,
    gain: timeline.gain,
  }
}

function mediaData(part: Timeline | Excerpt, enlist: (point: DeletionPoint) => number) {
  return {
    sound: clipRows(part.sound, (clip: SoundClip) => [clip.normalization]),
    pictures: clipRows(part.pictures, (clip: PictureClip) => [clip.held, clip.scaledToFit]),
    transcription: keyframeRows(part.transcription, value => [value]),
    sections: keyframeRows(part.sections, value => [value]),
    paragraphs: keyframeRows(part.paragraphs, value => [value]),
    deletionPoints: keyframeRows(part.deletionPoints, point => [enlist(point)]),
  }
}

function volumeSpanData({ inside, ...edges }: VolumeSpan) {
  return { inside: keyframeRows(inside, ({ left, right }) => [left, right]), ...edges }
}

function effectData({ parameters, metadata, key: _key, ...effect }: Effect) {
  return { ...effect, parameters: Object.fromEntries(parameters), metadata: Object.fromEntries(metadata) }
}

function clipRows<C extends Clip>(clips: Clips<C>, rest: (clip: C) => unknown[]): unknown[][] {
  const rows: unknown[][] = []
  clips.forEach((clip, start, end) => {
    rows.push([end - start, clip.source, clip.offset, ...rest(clip)])
  })
  return rows
}

function keyframeRows<T>(keyframes: Keyframes<T>, rest: (value: T) => unknown[]): unknown[][] {
  const rows: unknown[][] = []
  keyframes.forEach((time, value) => {
    rows.push([time, ...rest(value)])
  })
  return rows
}
