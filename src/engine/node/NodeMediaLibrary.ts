import type { MediaInfo, MediaLibrary, MediaSound, MinMax } from '../media/MediaLibrary'
import { MinMaxPyramid, SAMPLES_PER_BLOCK } from '../media/MinMaxPyramid'
import type { Ffmpeg } from './Ffmpeg'
import { probeMedia } from './probeMedia'
import type { SoundStore } from './SoundStore'
import type { StoredSound } from './StoredSound'

/** Media for projects in Node. Reading waits for the decoder: there is no window here that would stand still. */
export class NodeMediaLibrary implements MediaLibrary {
  private readonly ffmpeg: Ffmpeg
  private readonly sounds: SoundStore

  constructor(ffmpeg: Ffmpeg, sounds: SoundStore) {
    this.ffmpeg = ffmpeg
    this.sounds = sounds
  }

  probe(path: string): MediaInfo {
    return probeMedia(this.ffmpeg, path)
  }

  openSound(path: string, sampleRate: number): MediaSound {
    return new NodeMediaSound(this.sounds, this.sounds.open(path, sampleRate))
  }

  fileMoved(path: string, newPath: string): void {
    this.sounds.fileMoved(path, newPath)
  }
}

class NodeMediaSound implements MediaSound {
  private readonly sounds: SoundStore
  private readonly stored: StoredSound
  private pyramid: MinMaxPyramid | null = null
  private samples = new Float32Array(0)
  private isOpen = true

  constructor(sounds: SoundStore, stored: StoredSound) {
    this.sounds = sounds
    this.stored = stored
  }

  get isReady(): boolean {
    return this.stored.isReady
  }

  whenReady(): Promise<void> {
    return this.stored.load()
  }

  read(first: number, output: Float32Array): void {
    this.stored.loadNow()
    this.stored.read(first, output.length, { left: output, right: null })
  }

  readMinMax(first: number, end: number, result: MinMax): void {
    this.stored.loadNow()
    if (end - first > 2 * SAMPLES_PER_BLOCK) {
      this.pyramid ??= new MinMaxPyramid(this.stored.readBlocks())
      this.pyramid.readMinMax(first, end, result)
      return
    }
    const count = Math.max(0, end - first)
    if (this.samples.length < count) this.samples = new Float32Array(2 * SAMPLES_PER_BLOCK)
    const samples = this.samples.subarray(0, count)
    this.stored.read(first, count, { left: samples, right: null })
    minMaxOf(samples, result)
  }

  release(): void {
    if (this.isOpen) this.sounds.close(this.stored)
    this.isOpen = false
  }
}

function minMaxOf(samples: Float32Array, result: MinMax): void {
  result.min = samples.length > 0 ? samples[0] : 0
  result.max = result.min
  for (const sample of samples) {
    if (sample < result.min) result.min = sample
    if (sample > result.max) result.max = sample
  }
}
