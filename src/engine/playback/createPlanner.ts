import type { EngineProject } from '../project/EngineProject'
import { type MixPlan, planMix } from './MixPlan'

export type PlanProject = (project: EngineProject, sampleRate: number) => MixPlan

/** The player and the exporter share one. It says once that effects are left out: nobody shall look for a fault. */
export function createPlanner(log: (message: string) => void): PlanProject {
  let hasTold = false
  return ({ timeline, mediaSources, editRate }, sampleRate) => {
    if (!hasTold && timeline.effects.some(effect => effect.enabled)) {
      hasTold = true
      log("Effects can't be heard yet: playback and exported files are without them.")
    }
    return planMix(timeline, mediaSources, sampleRate, editRate)
  }
}
