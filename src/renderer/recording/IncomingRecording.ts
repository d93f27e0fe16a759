import type { Seconds } from '../../engine/times'
import { DEFAULT_SUB_BUFFER_DURATION, fileNames } from '../foundation/constants'
import { Settings } from '../foundation/settings/Settings'
import {
  basename,
  copyOrMoveFile,
  dirname,
  existsAndHasAccess,
  getFileNameWithoutExtension,
  join,
  makeDirectory,
  unlinkIfExists,
} from '../foundation/system/files'
import { dateAfter } from '../model/project/files/dateAsNewest'
import { getPeak } from '../model/project/sound/sampleLevels'
import { WaveWriter } from '../model/project/sound/waveFile'
import { PagedFloatBuffer } from './PagedFloatBuffer'

/** Seconds of sound that a crash may take. */
const SECONDS_AT_RISK = 5

/** The sound of a recording in progress. */
export class IncomingRecording {
  readonly sampleRate: number
  /** Told when no folder takes what is written ahead, once until one does again. */
  onWriteFailure: (error: unknown) => void = () => {}
  private readonly pagedBuffer: PagedFloatBuffer
  private readonly name: string
  /** For each folder where it may lie, the best first. */
  private writers: readonly WaveWriter[]
  /** The one that wrote last. */
  private writer: WaveWriter
  private readonly samplesAtRisk: number
  private writingAhead = Promise.resolve()
  private isOnlyInMemory = false
  private saving: Promise<string> | null = null

  /** Where the file can't be written, because the disk is full or gone, it goes into the spare folder. */
  constructor(
    sampleRate: number,
    audioFile: string,
    spareFolder = dirname(audioFile),
    subBufferDuration = DEFAULT_SUB_BUFFER_DURATION,
  ) {
    this.sampleRate = sampleRate
    this.name = basename(audioFile)
    this.pagedBuffer = new PagedFloatBuffer(Math.round(sampleRate * subBufferDuration))
    this.samplesAtRisk = Math.round(sampleRate * Math.min(SECONDS_AT_RISK, subBufferDuration))
    this.writers = Array.from(new Set([dirname(audioFile), spareFolder]), folder => this.createWriter(folder))
    this.writer = this.writers[0]
  }

  /** Where it is saved, or will be. */
  get audioFile(): string {
    return join(dirname(this.writer.path), this.name)
  }

  get sampleCount(): number {
    return this.pagedBuffer.sampleCount
  }

  get duration(): Seconds {
    return this.sampleCount / this.sampleRate
  }

  addSamples(samples: Float32Array): void {
    const { sampleCount, samplesAtRisk } = this
    this.pagedBuffer.addSamples(samples)
    if ((sampleCount % samplesAtRisk) + samples.length >= samplesAtRisk) this.writeAhead()
  }

  getAudioSamples(start: number, count: number): Float32Array {
    return this.pagedBuffer.getSamples(start, count)
  }

  getMinMax(start: number, count: number): [minimum: number, maximum: number] {
    let minimum = Number.POSITIVE_INFINITY
    let maximum = Number.NEGATIVE_INFINITY
    for (const sample of this.pagedBuffer.generateSamples(start, count)) {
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

  /** Best of all from now on, for a save that has failed. */
  preferFolder(folder: string): void {
    this.writers = [this.createWriter(folder), ...this.writers]
  }

  /** Under another name: a part of the recording mustn't pass for all of it. */
  private createWriter(folder: string): WaveWriter {
    const name = fileNames.unfinishedRecording(getFileNameWithoutExtension(this.name))
    return new WaveWriter(join(folder, name), this.sampleRate)
  }

  /** Writes the sound file, once, and gives its path. After a failure it can be tried again. */
  save(): Promise<string> {
    this.saving ??= this.write().finally(() => {
      this.saving = null
    })
    return this.saving
  }

  private async write(): Promise<string> {
    if (await existsAndHasAccess(this.audioFile)) return this.audioFile
    await this.writingAhead
    await this.writeNewSamples()
    // First: once it has its own name, nothing else tells that it is in no project's file or backup yet.
    const others = Settings.newRecordings.filter(name => name !== this.name)
    Settings.newRecordings = [...others, this.name]
    await copyOrMoveFile('move', this.writer.path, this.audioFile)
    // What a copy or a full disk has left would pass for a recording that a crash interrupted.
    for (const { path } of this.writers) if (await existsAndHasAccess(path)) await unlinkIfExists(path)
    return this.audioFile
  }

  /** Nobody can say it all again. */
  writeAhead(): void {
    this.writingAhead = this.writingAhead
      .then(() => this.writeNewSamples())
      .catch(error => console.warn('The recording stays in memory until it is saved', error))
  }

  /** Fails when no folder can be written, for the reason that the first one has. */
  private async writeNewSamples(): Promise<void> {
    const errors: unknown[] = []
    for (const writer of this.writers) {
      try {
        await this.writeNewSamplesWith(writer)
        await dateForNextStart(writer.path)
        this.writer = writer
        this.isOnlyInMemory = false
        return
      } catch (error) {
        errors.push(error)
      }
    }
    if (!this.isOnlyInMemory) this.onWriteFailure(errors[0])
    this.isOnlyInMemory = true
    throw errors[0]
  }

  /** Leaves a sound file that can be played, also before the recording ends. */
  private async writeNewSamplesWith(writer: WaveWriter): Promise<void> {
    try {
      if (await existsAndHasAccess(writer.path)) await writer.resume()
      else {
        console.info('Creating', writer.path)
        // Somebody may have renamed the folder.
        await makeDirectory(dirname(writer.path))
        await writer.start()
      }
      let position = 0
      for (const page of this.pagedBuffer.getPageGenerator()) {
        const newSamples = page.subarray(Math.max(0, writer.totalSampleCount - position))
        if (newSamples.length > 0) await writer.writeSamples(newSamples)
        position += page.length
      }
    } finally {
      await writer.finish()
    }
  }
}

/** Older than the last start, when the clock was set back since, nobody would be told of it after a crash. */
async function dateForNextStart(file: string): Promise<void> {
  // Some disks don't let us. The file is whole all the same.
  await dateAfter(Settings.previousLaunchTimestamp, file).catch(error =>
    console.warn('Could not date', file, error),
  )
}
