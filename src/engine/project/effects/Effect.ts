/** One place in the chain of effects that the whole project plays through, as data. */
export interface Effect {
  readonly id: string
  /** Tells it from others with its id, wherever it is moved. It isn't saved. */
  readonly key: string
  readonly enabled: boolean
  /** Normalised values from 0 to 1 by parameter name; a parameter that isn't there has its first value. */
  readonly parameters: ReadonlyMap<string, number>
  readonly metadata: ReadonlyMap<string, string>
  /** A plug-in's own saved state. */
  readonly state: string
  readonly sandboxed: boolean
  /** A plug-in's file. */
  readonly path: string
}
