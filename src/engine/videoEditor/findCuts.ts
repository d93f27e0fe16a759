import type { PictureClip, Timeline } from '../project/timeline/Timeline'
import type { EditLength, EditTime } from '../times'

/** What a timeline plays for a while: media from an offset on or, without a source, nothing. */
export type Stretch = readonly [duration: EditLength, source: number | null, offset: EditTime]

/** A piece of the edited timeline, and its time in the original; null for what the original doesn't have. */
export interface Segment {
  duration: EditLength
  from: EditTime | null
}

interface PlacedStretch {
  readonly time: EditTime
  readonly duration: EditLength
  readonly offset: EditTime
}

/** A film without sound is known by its pictures. */
export function listStretches({ sound, pictures }: Timeline): Stretch[] {
  const stretches: Stretch[] = []
  const add = (duration: EditLength, source: number | null, offset: EditTime) => {
    const last = stretches.at(-1)
    const goesOn = last && last[1] === source && (source === null || last[2] + last[0] === offset)
    if (goesOn) stretches[stretches.length - 1] = [last[0] + duration, source, last[2]]
    else stretches.push([duration, source, source === null ? 0 : offset])
  }
  const addPicture = ({ source, offset, held }: PictureClip, start: EditTime, end: EditTime) =>
    add(end - start, held ? null : source, offset)
  sound.forEach(({ source, offset }, start, end) => {
    if (source !== null) add(end - start, source, offset)
    else pictures.between(start, end).forEach(addPicture)
  })
  return stretches
}

/**
 * How to cut the original so that it becomes the edited timeline. Only the two are compared, so it doesn't matter which
 * edits, undos and redos led from one to the other.
 */
export function findCuts(original: readonly Stretch[], edited: readonly Stretch[]): Segment[] {
  const bySource = new Map<number | null, PlacedStretch[]>()
  let length = 0
  for (const [duration, source, offset] of original) {
    if (!bySource.has(source)) bySource.set(source, [])
    bySource.get(source)!.push({ time: length, duration, offset })
    length += duration
  }

  let reached = 0
  const found = edited.map(([duration, source, offset]) => {
    if (source === null) return null
    const segments = findMedia(bySource.get(source) ?? [], offset, offset + duration, reached)
    reached = endOf(segments.findLast(({ from }) => from !== null)) ?? reached
    return segments
  })
  const silences = bySource.get(null) ?? []
  const segments = found.flatMap((segments, index) => {
    if (segments) return segments
    const start = index === 0 ? 0 : endOf(found[index - 1]?.at(-1))
    const end = index === found.length - 1 ? length : (found[index + 1]?.[0].from ?? null)
    return findSilence(silences, edited[index][0], start, end)
  })
  return joinNeighbours(segments)
}

const endOf = (segment?: Segment) =>
  segment && segment.from !== null ? segment.from + segment.duration : null

/** Of several copies in the original, the one that lies nearest to what has been `reached` of it is taken. */
function findMedia(
  places: readonly PlacedStretch[],
  start: EditTime,
  end: EditTime,
  reached: EditTime,
): Segment[] {
  const segments: Segment[] = []
  for (let offset = start; offset < end; ) {
    let best: (Segment & { from: EditTime }) | undefined
    let nextKnown = end
    for (const place of places) {
      const skipped = offset - place.offset
      if (skipped < 0) nextKnown = Math.min(nextKnown, place.offset)
      if (skipped < 0 || skipped >= place.duration) continue
      const from = place.time + skipped
      // Places are in the order of time: the first that lies ahead, else the last that lies behind.
      if (!best || best.from < reached)
        best = { from, duration: Math.min(place.duration - skipped, end - offset) }
    }
    const segment = best ?? { from: null, duration: nextKnown - offset }
    segments.push(segment)
    offset += segment.duration
    reached = endOf(best) ?? reached
  }
  return segments
}

/** One silence is like another, so it is known by its neighbours: where in the original they end and start. */
function findSilence(
  silences: readonly PlacedStretch[],
  duration: EditLength,
  start: EditTime | null,
  end: EditTime | null,
): Segment[] {
  const first = silences.find(({ time }) => time === start)
  const last = silences.find(silence => silence !== first && silence.time + silence.duration === end)
  const head = Math.min(duration, first?.duration ?? 0)
  const tail = Math.min(duration - head, last?.duration ?? 0)
  return [
    { duration: head, from: start },
    { duration: duration - head - tail, from: null },
    { duration: tail, from: (end ?? 0) - tail },
  ].filter(segment => segment.duration > 0)
}

function joinNeighbours(segments: readonly Segment[]): Segment[] {
  const joined: Segment[] = []
  for (const { duration, from } of segments) {
    const last = joined.at(-1)
    if (last && endOf(last) === from) last.duration += duration
    else joined.push({ duration, from })
  }
  return joined
}
