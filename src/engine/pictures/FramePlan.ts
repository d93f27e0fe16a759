import type { CanvasColor } from '../Fenra'
import type { EngineProject } from '../project/EngineProject'
import type { PictureClip } from '../project/timeline/Timeline'
import type { EditTime, Seconds } from '../times'
import { type Placement, placePicture, type Size } from './placePicture'

/**
 * What each of a row of frames shows, as plain data. A thumbnail, the preview and a film are all decoded from such a
 * plan, so that what is seen is what is written.
 */
export interface FramePlan extends Size {
  readonly frameRate: number
  readonly color: CanvasColor
  readonly pictures: readonly PlacedPicture[]
  readonly shots: readonly Shot[]
  /** For a decoder that is too slow for all frames of a file: those that no other builds on are left out. */
  readonly maySkipFrames?: boolean
}

export interface PlacedPicture extends Placement {
  readonly path: string
  /** Bytes, as the project knows them. */
  readonly fileSize: number | null
}

/** Frames without a cut between them. */
export interface Shot {
  /** Its place among the plan's pictures; null for nothing but the canvas. */
  readonly picture: number | null
  /** Seconds in the file: the first frame shows what is seen there. */
  readonly time: Seconds
  readonly isHeld: boolean
  readonly frameCount: number
}

/** Hands out the frames of a plan as blue, green, red and alpha bytes. What can't be decoded shows as the canvas. */
export interface FrameReader {
  /** One call at a time, and only forwards. Never fails. */
  read(first: number, count: number): Promise<Uint8Array>
  close(): void
}

export type OpenFrames = (plan: FramePlan) => FrameReader

export type TimeSpan = readonly [start: EditTime, end: EditTime]

type Shown = Pick<EngineProject, 'timeline' | 'mediaSources' | 'editRate'>

/** Many files round the times of their frames to milliseconds. */
const SECONDS_OF_ROUNDING = 0.0005

/** Whether a film has more frames in a second than are shown: the preview hardly misses some that are left out. */
export const hasSpareFrames = (frameRate: number) => frameRate > 45

export const bytesPerFrame = ({ width, height }: Size) => 4 * width * height

/**
 * The spans, one after the other. Each frame shows what is seen in its middle, counted from the very start: however
 * many cuts there are, no picture is more than half a frame away from its sound.
 */
export function planFrames(
  project: Shown,
  spans: readonly TimeSpan[],
  size: Size,
  frameRate: number,
): FramePlan {
  const { timeline, editRate } = project
  const { plan, addShot } = beginPlan(project, size, frameRate)
  const unitsPerFrame = editRate / frameRate
  let planned = 0
  let passed = 0
  for (const [start, end] of spans) {
    timeline.pictures.forEachBetween(start, end, (clip, clipStart, clipEnd) => {
      const frameCount = Math.ceil((passed + Math.min(clipEnd, end) - start) / unitsPerFrame - 0.5) - planned
      const middle = start + (planned + 0.5) * unitsPerFrame - passed
      if (frameCount > 0) addShot(clip, middle - clipStart, frameCount)
      planned += frameCount
    })
    passed += end - start
  }
  return planned > 0 ? plan : { ...planStill(project, spans[0][0], size), frameRate }
}

/** The one frame that is seen at a time. From the project's end on, that is its last. */
export function planStill(project: Shown, time: EditTime, size: Size): FramePlan {
  const { pictures } = project.timeline
  const { plan, addShot } = beginPlan(project, size, 30)
  const inside = Math.max(0, Math.min(time, pictures.duration - 1))
  const index = pictures.indexAt(inside)
  if (index === pictures.count) return { ...plan, shots: [{ ...CANVAS, frameCount: 1 }] }
  const seen = Math.min(inside + SECONDS_OF_ROUNDING * project.editRate, pictures.endAt(index) - 1)
  addShot(pictures.clipAt(index), seen - (index > 0 ? pictures.endAt(index - 1) : 0), 1)
  return plan
}

const CANVAS = { picture: null, time: 0, isHeld: true }

function beginPlan({ timeline: { canvas }, mediaSources, editRate }: Shown, size: Size, frameRate: number) {
  const pictures: PlacedPicture[] = []
  const shots: Shot[] = []
  const places = new Map<string, number>()

  function placeOf(source: number, scaledToFit: boolean): number {
    const key = `${source} ${scaledToFit}`
    if (!places.has(key)) {
      const media = mediaSources.get(source)
      places.set(key, pictures.length)
      pictures.push({
        path: media.path,
        fileSize: media.fileSize,
        ...placePicture(media, scaledToFit, canvas, size),
      })
    }
    return places.get(key)!
  }

  function addShot({ source, offset, held, scaledToFit }: PictureClip, played: number, frameCount: number) {
    if (source === null) return void shots.push({ ...CANVAS, frameCount })
    const time = (offset + (held ? 0 : played)) / editRate
    shots.push({ picture: placeOf(source, scaledToFit), time, isHeld: held, frameCount })
  }

  const { width, height } = size
  return { plan: { width, height, frameRate, color: canvas.color, pictures, shots }, addShot }
}
