export const STOP_TIMEOUT_MS = 20_000

/** Fails with the message when the wait lasts longer. */
export function withinTime(wait: Promise<unknown>, milliseconds: number, message: string): Promise<unknown> {
  const late = Promise.withResolvers<never>()
  const timer = setTimeout(() => late.reject(new Error(message)), milliseconds)
  return Promise.race([wait, late.promise]).finally(() => clearTimeout(timer))
}
