import { MinMaxRecorder } from '../../media/MinMaxRecorder'
import { ChannelPolarity } from './ChannelPolarity'
import type { PcmFile } from './PcmFile'

const FRAMES_PER_STEP = 2 ** 18

/** Samples whose extremes are collected as far as they have been looked through. */
export class ScannedPcm {
  readonly pcm: PcmFile
  readonly polarity = new ChannelPolarity()
  frameCount = 0
  private readonly recorder: MinMaxRecorder
  private finished: Float16Array | null = null

  constructor(pcm: PcmFile) {
    this.pcm = pcm
    this.recorder = new MinMaxRecorder(pcm.frameCount)
  }

  /** False when nothing new is there. */
  scanMore(): boolean {
    const samples = this.pcm.readStored(this.frameCount, FRAMES_PER_STEP)
    const { channels, scale } = this.pcm
    this.recorder.add(samples, channels, scale)
    if (channels === 2) this.polarity.add(samples, scale)
    this.frameCount += samples.length / channels
    return samples.length > 0
  }

  /** The lowest level of a pyramid. Only asked for when all is scanned. */
  get blocks(): Float16Array {
    this.finished ??= this.recorder.finish()
    return this.finished
  }
}
