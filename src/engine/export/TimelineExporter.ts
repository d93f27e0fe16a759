import type { EngineExportSettings, Exporter, TimeRange } from '../Fenra'
import { type FramePlan, planFrames } from '../pictures/FramePlan'
import { planMix } from '../playback/MixPlan'
import type { EngineProject } from '../project/EngineProject'
import type { EditLength, EditTime, EditUnits } from '../times'
import type { ExportOrder, RunningExport } from './ExportOrder'

/** Turns a project into one order and hands it over. Later edits don't change what is being written. */
export class TimelineExporter implements Exporter {
  private readonly project: EngineProject
  private readonly file: string
  private readonly settings: EngineExportSettings
  private readonly carryOut: (order: ExportOrder) => RunningExport
  private range: { start: EditTime; end: EditTime } | null = null
  private primed: TimeRange | null = null
  private running: RunningExport | null = null
  private refusal = ''

  constructor(
    project: EngineProject,
    file: string,
    settings: EngineExportSettings,
    carryOut: (order: ExportOrder) => RunningExport,
  ) {
    this.project = project
    this.file = file
    this.settings = settings
    this.carryOut = carryOut
  }

  setRangeToExport(start: EditTime, duration: EditLength): void {
    this.range = { start, end: start + duration }
  }

  setRangeToPrime(start: EditTime, duration: EditLength): void {
    this.primed = { start, duration }
  }

  start(): void {
    try {
      this.running = this.carryOut(this.createOrder())
    } catch (error) {
      this.refusal = error instanceof Error ? error.message : String(error)
    }
  }

  cancel(): void {
    this.running?.cancel()
  }

  getProgress(): number {
    return this.running?.progress ?? 0
  }

  getErrorMessage(): string {
    return this.refusal || (this.running?.error ?? '')
  }

  dispose(): void {
    this.cancel()
  }

  /** The access token stays behind: nothing that is written or sent on needs it. */
  private createOrder(): ExportOrder {
    const { project, settings, primed } = this
    const start = Math.max(0, this.range?.start ?? 0)
    const end = Math.min(project.duration, this.range?.end ?? project.duration)
    const sampleRate = project.getAudioSampleRate()
    const plan = planMix(project, sampleRate)
    const inSamples = (time: EditUnits) => Math.round((time / project.editRate) * sampleRate)
    const first = inSamples(start)
    const count = Math.min(plan.frameCount, inSamples(end)) - first
    if (count <= 0) throw new Error('There is nothing to export.')
    return {
      file: this.file,
      format: settings.format,
      plan,
      projectFiles: project.sources(),
      first,
      count,
      lesson: primed && { first: inSamples(primed.start), count: inSamples(primed.duration) },
      channels: oneOf([1, 2], settings.channels ?? 2, 'channels'),
      bits: oneOf([16, 24], Number(settings.bitResolution ?? 16), 'bits'),
      bitrate: settings.bitrate ?? 0,
      frames: settings.format === 'mp4' ? this.planFilm(start, end) : null,
      isGenerated: this.isGenerated(start, end),
    }
  }

  private planFilm(start: EditTime, end: EditTime): FramePlan {
    const { width = 0, height = 0, frameRate = 30 } = this.settings
    if (!(width >= 1 && height >= 1)) throw new Error(`A film can't be ${width} × ${height} pixels large.`)
    if (!(frameRate > 0)) throw new Error(`A film can't have ${frameRate} frames a second.`)
    const size = { width: even(width), height: even(height) }
    return planFrames(this.project, [[start, end]], size, exactFrameRate(frameRate))
  }

  private isGenerated(start: EditTime, end: EditTime): boolean {
    switch (this.settings.aiContentLabeling?.policy) {
      case 'alwaysLabelAsAIContent':
        return true
      case 'labelAsAIIfAnySourcesAreAI':
        return this.project.hasAIGeneratedContent(start, end)
      default:
        return false
    }
  }
}

/** The usual colour format stores two lines and two columns together. */
const even = (length: number) => Math.ceil(length / 2) * 2

/** 29.97 stands for 30000/1001: over an hour the difference is a tenth of a frame. */
function exactFrameRate(frameRate: number): number {
  const whole = Math.round(frameRate)
  const slowed = (whole * 1000) / 1001
  return whole !== frameRate && Math.abs(slowed - frameRate) < 0.01 ? slowed : frameRate
}

function oneOf<T extends number>(allowed: readonly T[], value: number, what: string): T {
  const found = allowed.find(option => option === value)
  if (found === undefined) throw new Error(`A sound file can't be written with ${value} ${what}.`)
  return found
}
