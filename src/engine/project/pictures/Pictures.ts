import type { EditTime } from '../../times'
import type { EditedTimeline } from '../history/EditedTimeline'
import type { SourceTable } from '../sources/SourceTable'
import type { Canvas } from '../timeline/Timeline'

const FRAME_RATE_WITHOUT_PICTURES = 30

/** Where a timeline shows something, and the canvas that it is shown on. */
export class Pictures {
  private readonly timeline: EditedTimeline
  private readonly sources: SourceTable

  constructor(timeline: EditedTimeline, sources: SourceTable) {
    this.timeline = timeline
    this.sources = sources
  }

  get hasAny(): boolean {
    return this.rangesBetween(0, this.timeline.duration).length > 0
  }

  get frameRate(): number {
    let frameRate = 0
    this.timeline.current.pictures.forEach(({ source }) => {
      if (source !== null) frameRate ||= this.sources.get(source).frameRate
    })
    return frameRate || FRAME_RATE_WITHOUT_PICTURES
  }

  rangesBetween(start: EditTime, end: EditTime): [start: EditTime, end: EditTime][] {
    const ranges: [number, number][] = []
    this.timeline.current.pictures.forEachBetween(start, end, ({ source }, clipStart, clipEnd) => {
      const last = ranges.at(-1)
      if (source === null) return
      if (last?.[1] === clipStart) last[1] = Math.min(end, clipEnd)
      else ranges.push([Math.max(start, clipStart), Math.min(end, clipEnd)])
    })
    return ranges
  }

  get canvas(): Canvas {
    return this.timeline.current.canvas
  }

  changeCanvas(change: Partial<Canvas>): void {
    const canvas = { ...this.canvas, ...change }
    // A file with such a canvas could never be opened again.
    if (![canvas.width, canvas.height, ...Object.values(canvas.color)].every(isAmount)) {
      throw new RangeError(`Not a canvas: ${JSON.stringify(change)}`)
    }
    this.timeline.set('canvas', canvas)
  }
}

const isAmount = (value: number) => value >= 0 && value < Number.POSITIVE_INFINITY
