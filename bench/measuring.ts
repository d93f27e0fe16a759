/** Tells one result. `scripts/missesLimit.mjs` says how `limit` is written and held against the value. */
export type Report = (what: string, value: string, limit?: string) => void

/** The milliseconds that `work` takes. What stands before and after it doesn't count. */
export function timeOf(work: () => unknown, before?: () => void, after?: () => void): number {
  before?.()
  const start = performance.now()
  work()
  const time = performance.now() - start
  after?.()
  return time
}

/** The milliseconds until `work` has completed. */
export async function timeUntilDone(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

export const median = (times: readonly number[]) =>
  times.toSorted((one, other) => one - other)[times.length >> 1]

export const percentile = (times: readonly number[], percent: number) =>
  times.toSorted((one, other) => one - other)[Math.ceil((times.length * percent) / 100) - 1]
