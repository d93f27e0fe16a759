import { sleep } from '../../foundation/tasks/scheduling'

/** Only Chromium has it, and no standard promises it for sound. */
declare class MediaStreamTrackProcessor {
  readonly readable: ReadableStream<AudioData>
  constructor(options: { track: MediaStreamTrack; maxBufferSize: number })
}

/** What may wait for a busy page: at least ten minutes of sound, and as much as the browser allows. */
const MOST_WAITING_BLOCKS = 65_535
/** Together longer than sound is on its way. In a single long one, a busy page might read nothing. */
const LAST_TURNS = { count: 10, milliseconds: 5 }

/**
 * Reads a microphone's samples as it gives them. An audio context hears them by the clock of the speakers: where the
 * microphone has another one, or the computer is busy, it hears holes.
 */
export class TrackReader {
  static readonly isSupported = () => typeof MediaStreamTrackProcessor === 'function'

  /** Of all that was read. */
  sampleCount = 0
  private readonly track: MediaStreamTrack
  private readonly gain: AudioParam
  private readonly onSamples: (samples: Float32Array) => void
  /** A quarter of a second, which is lent to the listener when it is full. */
  private readonly samples: Float32Array<ArrayBuffer>
  private filled = 0

  constructor(
    track: MediaStreamTrack,
    sampleRate: number,
    gain: AudioParam,
    onSamples: (samples: Float32Array) => void,
  ) {
    this.track = track
    this.gain = gain
    this.onSamples = onSamples
    this.samples = new Float32Array(Math.ceil(sampleRate / 4))
  }

  /** Completes when the track ends. */
  async read(): Promise<void> {
    const { readable } = new MediaStreamTrackProcessor({
      track: this.track,
      maxBufferSize: MOST_WAITING_BLOCKS,
    })
    const reader = readable.getReader()
    for (let next = await reader.read(); next.value; next = await reader.read()) {
      this.add(next.value)
      next.value.close()
    }
  }

  /** Reads all that was said up to now, however far a busy page is behind. A track that is stopped forgets it. */
  async finish(): Promise<void> {
    for (let quietTurns = 0; quietTurns < LAST_TURNS.count; quietTurns++) {
      const countBefore = this.sampleCount
      await sleep(LAST_TURNS.milliseconds)
      // More than anybody can say meanwhile.
      if (this.sampleCount - countBefore > this.samples.length) quietTurns = 0
    }
    this.handOver()
  }

  private add(block: AudioData): void {
    if (this.filled + block.numberOfFrames > this.samples.length) this.handOver()
    const samples = this.samples.subarray(this.filled, this.filled + block.numberOfFrames)
    // Of a stereo microphone, the left channel.
    block.copyTo(samples, { planeIndex: 0, format: 'f32-planar' })
    const gain = this.gain.value
    if (gain !== 1) for (let index = 0; index < samples.length; index++) samples[index] *= gain
    this.filled += samples.length
    this.sampleCount += samples.length
  }

  private handOver(): void {
    if (this.filled > 0) this.onSamples(this.samples.subarray(0, this.filled))
    this.filled = 0
  }
}
