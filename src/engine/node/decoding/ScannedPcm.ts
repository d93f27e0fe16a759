import { MinMaxRecorder } from '../../media/MinMaxRecorder'
import { ChannelPolarity } from './ChannelPolarity'
import type { PcmFile } from './PcmFile'
import { countResampled, ResampledPcm } from './ResampledPcm'

const FRAMES_PER_STEP = 2 ** 18

/** Samples whose extremes are collected as far as they have been looked through. */
export class ScannedPcm {
  /** The samples at the wanted rate. */
  pcm: PcmFile | ResampledPcm
  readonly polarity = new ChannelPolarity()
  private file: PcmFile
  private readonly sampleRate: number
  private readonly recorder: MinMaxRecorder
  private scannedFrames = 0
  private finished: Float16Array | null = null

  constructor(file: PcmFile, sampleRate: number) {
    this.file = file
    this.pcm = sampleRate === file.sampleRate ? file : new ResampledPcm(file, sampleRate)
    this.sampleRate = sampleRate
    this.recorder = new MinMaxRecorder(file.frameCount, sampleRate / file.sampleRate)
  }

  /** For a file of the same sound, which another decoder writes from the start. */
  goOnIn(file: PcmFile): void {
    this.pcm.close()
    this.file = file
    this.pcm = file
  }

  get frameCount(): number {
    return countResampled(this.scannedFrames, this.file.sampleRate, this.sampleRate)
  }

  /** False when nothing new is there. */
  scanMore(): boolean {
    // Also at another rate: the peaks are the same, and to calculate all samples now would take long.
    const samples = this.file.readStored(this.scannedFrames, FRAMES_PER_STEP)
    const { channels, scale } = this.file
    this.recorder.add(samples, channels, scale)
    if (channels === 2) this.polarity.add(samples, scale)
    this.scannedFrames += samples.length / channels
    return samples.length > 0
  }

  /** The lowest level of a pyramid. Only asked for when all is scanned. */
  get blocks(): Float16Array {
    this.finished ??= this.recorder.finish()
    return this.finished
  }
}
