import type { CliProgress } from './progressLine'

/** Beside the actions' ids, `action` may be "arguments", "connect" or "dialog": what kept all of them from running. */
export type Outcome =
  { action: string; ok: true; result: object } | { action: string; ok: false; error?: string }

/** What the instance has done so far, as it stands in the file that the client reads. */
export interface CliResponse {
  ok: boolean
  actions: Outcome[]
  /** A response without it is complete. */
  complete?: boolean
  progress?: CliProgress
  /** Since the line reached the instance. It only makes the file change while nothing else does. */
  minutes?: number
}

export const cliUnavailableError = 'The Verbolo CLI is unavailable in this build.'

export const allSucceeded = (outcomes: readonly Outcome[]) => outcomes.every(outcome => outcome.ok)

export const getMessage = (thrown: unknown) => (thrown instanceof Error ? thrown.message : String(thrown))

export const toFailure = (action: string, thrown: unknown): Outcome => ({
  action,
  ok: false,
  error: getMessage(thrown),
})
