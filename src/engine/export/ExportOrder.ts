import type { Lesson } from '../effects/EffectStream'
import type { EngineExportSettings } from '../Fenra'
import type { FramePlan } from '../pictures/FramePlan'
import type { MixPlan } from '../playback/MixPlan'

/** All that writing a file needs to know, as plain data: the page makes it, another process carries it out. */
export interface ExportOrder {
  readonly file: string
  readonly format: EngineExportSettings['format']
  readonly plan: MixPlan
  /** All media that the project holds, also those that only an undo or a deletion point would bring back. */
  readonly projectFiles: readonly string[]
  /** In samples of the plan. */
  readonly first: number
  readonly count: number
  /** What the effects learn from before they begin. */
  readonly lesson: Lesson | null
  readonly channels: 1 | 2
  /** Of a WAV file. */
  readonly bits: 16 | 24
  /** Bits a second; 0 leaves it to the format. */
  readonly bitrate: number
  /** Only for a film. */
  readonly frames: FramePlan | null
  /** The file's own metadata shall say that it was made by AI. */
  readonly isGenerated: boolean
}

/** An order that is being carried out. */
export interface RunningExport {
  /** 0 to 100; 100 only when the file stands under its name. */
  readonly progress: number
  /** Empty while nothing failed. */
  readonly error: string
  cancel(): void
}
