/** Runs the plug-ins that the user has added, each in a process of its own. */
export interface PluginHost {
  /** Tries the file, and from then on lets projects use it. Rejects with a reason for the user. */
  add(path: string): Promise<void>
  /** Whether a file that was added holds the plug-in that has told this state, perhaps from a file of another name. */
  takesState(path: string, state: string): Promise<boolean>
  /** A file that was never added isn't touched, and is reported as missing. Nothing is reported before it returns. */
  run(order: PluginOrder, onReport: (report: PluginReport) => void): RunningPlugin
}

/** A plug-in at one place of a chain. */
export interface PluginInstance {
  readonly key: string
  readonly path: string
  /** Empty for the state that it starts with. */
  readonly state: string
}

export interface PluginOrder extends PluginInstance {
  readonly sampleRate: number
}

export interface RunningPlugin {
  setState(state: string): void
  /** Rejects with a reason for the user. A crash is no such reason: it is reported. */
  toggleWindow(): Promise<void>
  stop(): void
}

export type PluginStatus = 'loading' | 'running' | 'hanging' | 'crashed' | 'missing'

/** All that is known of a plug-in: a later report makes the earlier ones needless. */
export interface PluginReport {
  readonly status: PluginStatus
  /** Samples by which its sound lags. */
  readonly latency: number
  /** The state that it has come to by itself; null while it has the one that it was given last. */
  readonly ownState: string | null
  /** How many calls of `setState` it had got by then. */
  readonly statesTaken: number
  /** Counts the changes that were made in its window. */
  readonly revision: number
}

export const firstReport: PluginReport = {
  status: 'loading',
  latency: 0,
  ownState: null,
  statesTaken: 0,
  revision: 0,
}
