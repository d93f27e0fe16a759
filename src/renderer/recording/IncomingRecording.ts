import { copyOrMoveFile, existsAndHasAccess } from '../foundation/files'
import { getPeak } from '../model/project/sampleLevels'
import { WaveWriter } from '../model/project/waveFile'
import { PagedFloatBuffer } from './PagedFloatBuffer'

/** Seconds of sound that memory is taken for at a time. */
const DEFAULT_SUB_BUFFER_DURATION = 30

/** The sound of a recording, in memory until it is saved. */
export class IncomingRecording {
  readonly sampleRate: number
  /** Where it will be saved. */
  readonly audioFile: string
  private readonly pagedBuffer: PagedFloatBuffer
  private saving: Promise<void> | null = null

  constructor(sampleRate: number, audioFile: string, subBufferDuration = DEFAULT_SUB_BUFFER_DURATION) {
    this.sampleRate = sampleRate
    this.audioFile = audioFile
    this.pagedBuffer = new PagedFloatBuffer(Math.round(sampleRate * subBufferDuration))
  }

  get sampleCount(): number {
    return this.pagedBuffer.sampleCount
  }

  /** Seconds. */
  get duration(): number {
    return this.sampleCount / this.sampleRate
  }

  addSamples(samples: Float32Array): void {
    this.pagedBuffer.addSamples(samples)
  }

  getAudioSamples(start: number, count: number): Float32Array {
    return this.pagedBuffer.getSamples(start, count)
  }

  getMinMax(start: number, count: number): [minimum: number, maximum: number] {
    let minimum = Number.POSITIVE_INFINITY
    let maximum = Number.NEGATIVE_INFINITY
    for (const sample of this.getAudioSamples(start, count)) {
      if (sample < minimum) minimum = sample
      if (sample > maximum) maximum = sample
    }
    return [minimum, maximum]
  }

  getPeak(start: number, count: number): number {
    return getPeak(this.getAudioSamples(start, count))
  }

  /** Each of `count` samples; they begin `span` apart. */
  getPeaks(peakCount: number, start: number, count: number, span: number): Float32Array {
    return Float32Array.from({ length: peakCount }, (_, index) => this.getPeak(start + index * span, count))
  }

  /** Writes the sound file, once. After a failure it can be tried again. */
  save(): Promise<void> {
    this.saving ??= this.write().finally(() => {
      this.saving = null
    })
    return this.saving
  }

  private async write(): Promise<void> {
    if (await existsAndHasAccess(this.audioFile)) return
    console.info('Creating', this.audioFile)
    // Only a whole file gets the name: a full disk would otherwise leave a part of the recording that passes for all.
    const partialFile = `${this.audioFile}.partial`
    const writer = new WaveWriter(partialFile, this.sampleRate)
    await writer.start()
    try {
      for (const page of this.pagedBuffer.getPages()) await writer.writeSamples(page)
    } finally {
      console.info('Finishing', this.audioFile)
      await writer.finish()
    }
    await copyOrMoveFile('move', partialFile, this.audioFile)
  }
}
