import type { MixPlan } from './MixPlan'
import type { Run } from './Run'

/** What turns plans into sound that can be heard. */
export interface PlanPlayer {
  readonly sampleRate: number
  /** How often there was nothing to play. */
  readonly gaps: number
  /** Replaces what is played, also while it plays. */
  setPlan(plan: MixPlan): void
  /** Begins to play as soon as the first samples are there. */
  start(range: Omit<Run, 'id'>): Run
  stop(): void
  hasEnded(run: Run): boolean
  /** Samples of the run that have been heard. */
  heardOf(run: Run): number
  getRms(channel: number): number
  getPeak(channel: number): number
  /** The empty id is the system's own choice. */
  setDevice(id: string): void
  dispose(): void
}
