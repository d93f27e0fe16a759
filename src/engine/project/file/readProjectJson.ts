import type { MediaLibrary } from '../../media/MediaLibrary'
import type { EditTime } from '../../times'
import type { Effect } from '../effects/Effect'
import type { Author, ProjectContent } from '../history/ProjectState'
import { resolveMediaPath } from '../sources/mediaPaths'
import { type Source, SourceTable } from '../sources/SourceTable'
import { textTrackNames } from '../text/textTracks'
import { type Clip, Clips } from '../timeline/Clips'
import type { DeletionPoint } from '../timeline/DeletionPoint'
import type { Excerpt } from '../timeline/Excerpt'
import { Keyframes } from '../timeline/Keyframes'
import type { PictureClip, SoundClip, Timeline } from '../timeline/Timeline'
import type { VolumeSpan } from '../volume/volumeLine'
import { JsonValue } from './JsonValue'
import { FORMAT } from './writeProjectJson'

interface ReadProject {
  readonly content: ProjectContent
  readonly sources: SourceTable
}

/** Touches no media file. Throws with a reason for the user. */
export function readProjectJson(json: string, baseFolder: string, library: MediaLibrary): ReadProject {
  const file = new JsonValue(parse(json), 'project')
  const format = file.at('format').number()
  if (format > FORMAT) {
    throw new Error('The project was saved by a newer version of the application.')
  }
  const sources = readSources(file.at('sourceBin'), baseFolder)
  const content: ProjectContent = {
    author: file.at('authoringClientName').isMissing ? null : readAuthor(file.at('authoringClientName')),
    metadata: file.at('metadata').isMissing ? new Map() : file.at('metadata').texts(),
    editRate: file.at('editRate').time(1),
    sampleRate: file.at('sampleRate').time(1),
    timeline: readTimeline(file.at('timeline'), sources, format),
  }
  return { content, sources: new SourceTable(library, sources) }
}

function parse(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch (error) {
    throw new Error(`The project file is damaged or incomplete: ${(error as Error).message}`)
  }
}

function readAuthor(author: JsonValue): Author {
  const text = (key: string) => (author.at(key).isMissing ? '' : author.at(key).text())
  return { name: text('name'), version: text('version'), platform: text('platform') }
}

type Sources = ReadonlyMap<number, Source>

function readSources(sourceBin: JsonValue, baseFolder: string): Sources {
  return new Map(
    sourceBin.items().map(source => [source.at('number').time(), readSource(source, baseFolder)]),
  )
}

function readSource(source: JsonValue, baseFolder: string): Source {
  const duration = source.at('duration').number()
  const hasPictures = source.at('hasPictures').flag()
  const numberIfThere = (key: string) => (source.at(key).isMissing ? null : source.at(key).number())
  return {
    path: resolveMediaPath(baseFolder, source.at('src').text()),
    // Every copy of a project gives its media new versions, so none is stored.
    version: '',
    fileSize: numberIfThere('fileSize'),
    duration,
    // Earlier files don't tell it, and a film's sound can end anywhere.
    soundDuration: numberIfThere('soundDuration') ?? (hasPictures ? 0 : duration),
    // Earlier versions always took the first, and the words stand on that.
    soundTrack: numberIfThere('soundTrack') ?? 0,
    hasSound: source.at('hasSound').flag(),
    hasPictures,
    width: source.at('width').number(),
    height: source.at('height').number(),
    frameRate: source.at('frameRate').number(),
    isGenerated: source.at('isGenerated').flag(),
  }
}

function readTimeline(timeline: JsonValue, sources: Sources, format: number): Timeline {
  const volume = readKeyframes(timeline.at('volume'), readLevels)
  if (!volume.has(0)) throw timeline.at('volume').damage('a line that begins at 0')
  const canvas = timeline.at('canvas')
  const color = canvas.at('color')
  // The first format has each point in its place.
  const readInPlace: FindPoint = point => readDeletionPoint(point, sources, readInPlace)
  const findPoint = format < 2 ? readInPlace : readDeletions(timeline.at('deletions'), sources)
  return {
    ...readMedia(timeline, sources, findPoint),
    volume,
    effects: timeline.at('effects').items().map(readEffect),
    canvas: {
      width: canvas.at('width').number(),
      height: canvas.at('height').number(),
      color: {
        r: color.at('r').number(),
        g: color.at('g').number(),
        b: color.at('b').number(),
        a: color.at('a').number(),
      },
    },
    gain: timeline.at('gain').number(),
  }
}

type FindPoint = (entry: JsonValue) => DeletionPoint

/** From the last to the first, so that each finds the points that it holds. None is given out twice. */
function readDeletions(deletions: JsonValue, sources: Sources): FindPoint {
  const unclaimed = new Map<number, DeletionPoint>()
  const claim: FindPoint = entry => {
    const point = unclaimed.get(entry.time())
    if (!point) throw entry.damage('one of the deletions')
    unclaimed.delete(entry.time())
    return point
  }
  for (const [index, point] of [...deletions.items().entries()].reverse()) {
    unclaimed.set(index, readDeletionPoint(point, sources, claim))
  }
  return claim
}

function readMedia(part: JsonValue, sources: Sources, findPoint: FindPoint): Omit<Excerpt, 'volume'> {
  const sound = readClips<SoundClip>(part.at('sound'), sources, (clip, row) => ({
    ...clip,
    normalization: row.at(3).number(),
  }))
  const pictures = readClips<PictureClip>(part.at('pictures'), sources, (clip, row) => ({
    ...clip,
    held: row.at(3).flag(),
    scaledToFit: row.at(4).flag(),
  }))
  if (pictures.duration !== sound.duration) throw part.at('pictures').damage('as long as the sound')
  return {
    sound,
    pictures,
    transcription: readKeyframes(part.at('transcription'), row => row.at(1).text()),
    sections: readKeyframes(part.at('sections'), row => row.at(1).text()),
    paragraphs: readKeyframes(part.at('paragraphs'), row => row.at(1).text()),
    deletionPoints: readKeyframes(part.at('deletionPoints'), row => findPoint(row.at(1)), 0),
  }
}

function readDeletionPoint(point: JsonValue, sources: Sources, findPoint: FindPoint): DeletionPoint {
  const removed = point.at('removed')
  const volume = removed.at('volume')
  const span: VolumeSpan = {
    inside: readKeyframes(volume.at('inside'), readLevels),
    atStart: readEdge(volume.at('atStart')),
    atEnd: readEdge(volume.at('atEnd')),
    startsOnKeyframe: volume.at('startsOnKeyframe').flag(),
    endsOnKeyframe: volume.at('endsOnKeyframe').flag(),
  }
  const carried = point
    .at('carried')
    .items()
    .map(name => name.text())
  return {
    removed: { ...readMedia(removed, sources, findPoint), volume: span },
    carried: textTrackNames.filter(name => carried.includes(name)),
    order: point.at('order').number(),
  }
}

const readLevels = (row: JsonValue) => ({ left: row.at(1).number(), right: row.at(2).number() })
const readEdge = (levels: JsonValue) => ({
  left: levels.at('left').number(),
  right: levels.at('right').number(),
})

function readEffect(effect: JsonValue): Effect {
  return {
    id: effect.at('id').text(),
    key: crypto.randomUUID(),
    enabled: effect.at('enabled').flag(),
    parameters: effect.at('parameters').record(value => value.number()),
    metadata: effect.at('metadata').texts(),
    state: effect.at('state').text(),
    sandboxed: effect.at('sandboxed').flag(),
    path: effect.at('path').text(),
  }
}

function readClips<C extends Clip>(
  rows: JsonValue,
  sources: Sources,
  complete: (clip: Clip, row: JsonValue) => C,
): Clips<C> {
  const durations: number[] = []
  const clips = rows.items().map(row => {
    durations.push(row.at(0).time(1))
    const source = row.at(1).isMissing ? null : row.at(1).time()
    if (source !== null && !sources.has(source)) throw row.at(1).damage('one of the sources')
    return complete({ source, offset: row.at(2).time() }, row)
  })
  return Clips.from(clips, durations)
}

function readKeyframes<T>(rows: JsonValue, read: (row: JsonValue) => T, nearest = 1): Keyframes<T> {
  const times: EditTime[] = []
  const values = rows.items().map(row => {
    const earliest = times.length === 0 ? 0 : times[times.length - 1] + nearest
    times.push(row.at(0).time(earliest))
    return read(row)
  })
  return Keyframes.from(times, values)
}
