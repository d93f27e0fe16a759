import type { FramePlan, OpenFrames } from './FramePlan'
import type { Size } from './placePicture'

export interface Frame extends Size {
  readonly pixels: Uint8Array
}

interface Limits {
  /** Each decoder is a process, and takes one of the few connections through which a page also gets its sound. */
  readonly decoders: number
  /** Of more frames than this that wait for a decoder, the oldest are forgotten. */
  readonly waiting: number
}

const BYTES_KEPT = 32 * 2 ** 20

/** Single frames. One that isn't there yet is decoded in the background, the latest wish first. */
export class StillFrames {
  private readonly openFrames: OpenFrames
  private readonly limits: Limits
  private readonly onReady: () => void
  /** The one that was used last comes last, here and among those that wait. */
  private readonly ready = new Map<string, Frame>()
  private readonly waiting = new Map<string, FramePlan>()
  private readonly decoding = new Map<string, { close(): void }>()
  private bytes = 0

  constructor(openFrames: OpenFrames, limits: Limits, onReady: () => void) {
    this.openFrames = openFrames
    this.limits = limits
    this.onReady = onReady
  }

  /** Null until it is ready. */
  get(plan: FramePlan): Frame | null {
    const key = JSON.stringify(plan)
    const frame = this.ready.get(key)
    if (frame) return putLast(this.ready, key, frame)
    if (this.decoding.has(key)) return null
    putLast(this.waiting, key, plan)
    if (this.waiting.size > this.limits.waiting) this.waiting.delete(this.waiting.keys().next().value!)
    this.decodeNext()
    return null
  }

  dispose(): void {
    for (const reader of this.decoding.values()) reader.close()
    for (const frames of [this.decoding, this.waiting, this.ready]) frames.clear()
  }

  private decodeNext(): void {
    if (this.waiting.size === 0 || this.decoding.size >= this.limits.decoders) return
    const [key, plan] = [...this.waiting].at(-1)!
    const reader = this.openFrames(plan)
    this.waiting.delete(key)
    this.decoding.set(key, reader)
    void reader.read(0, 1).then(pixels => {
      if (!this.decoding.delete(key)) return
      reader.close()
      this.keep(key, { width: plan.width, height: plan.height, pixels })
      this.decodeNext()
      this.onReady()
    })
  }

  private keep(key: string, frame: Frame): void {
    for (const [oldKey, old] of this.ready) {
      if (this.bytes + frame.pixels.length <= BYTES_KEPT) break
      this.ready.delete(oldKey)
      this.bytes -= old.pixels.length
    }
    this.ready.set(key, frame)
    this.bytes += frame.pixels.length
  }
}

function putLast<Value>(map: Map<string, Value>, key: string, value: Value): Value {
  map.delete(key)
  map.set(key, value)
  return value
}
