import type { Timeline } from '../timeline/Timeline'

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
  /** The name of its file, which also stands in its backups. Each save tells it anew, so it isn't read. */
  readonly projectFile?: string
}

/** Edit units and samples a second. */
export interface Rates {
  readonly editRate: number
  readonly sampleRate: number
}

/** All that a project file holds. */
export interface ProjectContent extends ProjectState, Rates {
  readonly author: Author | null
}
