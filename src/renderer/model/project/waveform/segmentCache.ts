import type { KelvistaModel } from '../engine/KelvistaModel'

/** Segments loaded and dropped together. */
export const PAGE_SIZE = 50

/** The lowest and highest samples of a project's segments of one length, for drawing. */
export interface SegmentCache {
  readonly samplesPerSegment: number
  readonly segmentCount: number
  /** False once released: the project has changed, and a fresh cache has to be taken. */
  readonly isValid: boolean
  /** Says which segments are read next. Others can't be read then. */
  cacheSegmentsHint(firstSegment: number, count: number): void
  getSegmentMin(segment: number): number
  getSegmentMax(segment: number): number
  release(): void
}

export interface SampledProject {
  /** With the samples of a recording in progress. */
  readonly sampleCount: number
  readonly audioModel: Pick<KelvistaModel, 'getAudioSamples' | 'getMinMaxSegments'>
}

export function createCache(project: SampledProject, samplesPerSegment: number): SegmentCache {
  if (!(samplesPerSegment > 0)) {
    throw new RangeError(`CacheFactor: samplesPerSegment (${samplesPerSegment}) must be greater than 0`)
  }
  return project.sampleCount === 0
    ? new NullCache(samplesPerSegment)
    : new PagedValueCache(project, samplesPerSegment)
}

/** Of a project without samples: one silent segment. */
class NullCache implements SegmentCache {
  readonly samplesPerSegment: number
  readonly segmentCount = 1
  isValid = true

  constructor(samplesPerSegment: number) {
    this.samplesPerSegment = samplesPerSegment
  }

  cacheSegmentsHint(): void {}

  getSegmentMin(): number {
    return 0
  }

  getSegmentMax(): number {
    return 0
  }

  release(): void {
    this.isValid = false
  }
}

interface Page {
  minima: Float32Array
  maxima: Float32Array
}

/** Holds the pages around what was hinted last. */
class PagedValueCache implements SegmentCache {
  readonly samplesPerSegment: number
  readonly segmentCount: number
  private readonly project: SampledProject
  private readonly pages = new Map<number, Page>()
  private isReleased = false

  constructor(project: SampledProject, samplesPerSegment: number) {
    this.project = project
    this.samplesPerSegment = samplesPerSegment
    this.segmentCount = Math.floor(project.sampleCount / samplesPerSegment)
  }

  get isValid(): boolean {
    return !this.isReleased
  }

  cacheSegmentsHint(firstSegment: number, count: number): void {
    const firstPage = pageOf(firstSegment)
    const lastPage = pageOf(firstSegment + count)
    for (const page of this.pages.keys()) {
      if (page < firstPage || page > lastPage) this.pages.delete(page)
    }
    for (let page = firstPage; page <= lastPage; page++) this.loadPage(page)
  }

  getSegmentMin(segment: number): number {
    return this.pages.get(pageOf(segment))?.minima[segment % PAGE_SIZE] ?? 0
  }

  getSegmentMax(segment: number): number {
    return this.pages.get(pageOf(segment))?.maxima[segment % PAGE_SIZE] ?? 0
  }

  release(): void {
    this.isReleased = true
    this.pages.clear()
  }

  private loadPage(page: number): void {
    const firstSegment = page * PAGE_SIZE
    // A hint may go beyond the end; asking for that would log a warning with each frame.
    if (this.pages.has(page) || firstSegment < 0 || firstSegment >= this.segmentCount) return
    const { audioModel } = this.project
    if (this.samplesPerSegment === 1) {
      const samples = audioModel.getAudioSamples(firstSegment, PAGE_SIZE)
      this.pages.set(page, { minima: samples, maxima: samples })
    } else {
      const [minima, maxima] = audioModel.getMinMaxSegments(this.samplesPerSegment, firstSegment, PAGE_SIZE)
      this.pages.set(page, { minima, maxima })
    }
  }
}

const pageOf = (segment: number) => Math.floor(segment / PAGE_SIZE)
