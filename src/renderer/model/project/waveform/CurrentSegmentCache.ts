import type { KelvistaModel } from '../engine/KelvistaModel'
import { createCache, type SampledProject, type SegmentCache } from './segmentCache'

interface WaveformProject extends SampledProject {
  readonly audioModel: KelvistaModel
  doCallbacks(updateRenderingData: boolean): void
}

/** Keeps the waveform of the last segment size that was asked for, until the sound changes. */
export class CurrentSegmentCache {
  private readonly project: WaveformProject
  private cache: SegmentCache | null = null
  private isWaitingForMedia = false

  constructor(project: WaveformProject) {
    this.project = project
  }

  get(samplesPerSegment: number): SegmentCache {
    if (this.cache?.samplesPerSegment === samplesPerSegment) return this.cache
    const cache = createCache(this.project, samplesPerSegment)
    this.set(cache)
    if (!this.isWaitingForMedia && !this.project.audioModel.csProject.isMediaReady()) {
      void this.drawAgainWhenMediaReady()
    }
    return cache
  }

  set(cache: SegmentCache | null): void {
    const previous = this.cache
    this.cache = cache
    previous?.release()
  }

  /** Only once, however often was drawn meanwhile: each edit and each step of a zoom takes a new cache. */
  private async drawAgainWhenMediaReady(): Promise<void> {
    this.isWaitingForMedia = true
    await this.project.audioModel.csProject.whenMediaReady()
    this.isWaitingForMedia = false
    this.set(null)
    this.project.doCallbacks(true)
  }
}
