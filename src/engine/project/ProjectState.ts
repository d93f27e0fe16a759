import type { Timeline } from './Timeline'

/** What undo goes back and forth between. */
export interface ProjectState {
  readonly timeline: Timeline
  readonly metadata: ReadonlyMap<string, string>
}

/** Who last saved the project. */
export interface Author {
  readonly name: string
  readonly version: string
  readonly platform: string
}

/** All that a project file holds. */
export interface ProjectContent extends ProjectState {
  readonly editRate: number
  readonly sampleRate: number
  readonly author: Author | null
}
