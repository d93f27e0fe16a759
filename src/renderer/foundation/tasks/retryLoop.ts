import { sleep } from './scheduling'

const MOST_RETRIES = 10_000

/** Calls until a call succeeds, the retries are used up or `shouldRetry` declines; then fails as the last call did. */
export async function retryLoop<Value>(
  call: () => Promise<Value>,
  shouldRetry: (error: unknown) => boolean | Promise<boolean>,
  delayBetweenRetriesInMs = 0,
  maxRetryCount = Number.POSITIVE_INFINITY,
  exponentialBackoff = false,
): Promise<Value> {
  for (let retry = 1; ; retry++) {
    try {
      return await call()
    } catch (error) {
      if (retry === MOST_RETRIES) {
        throw new Error(`Retried ${MOST_RETRIES} times, throwing to prevent an infinite loop`)
      }
      if (retry > maxRetryCount || !(await shouldRetry(error))) throw error
    }
    if (delayBetweenRetriesInMs === 0) continue
    const delay = delayBetweenRetriesInMs * (exponentialBackoff ? 2 ** (retry - 1) : 1)
    console.info(`Delay configured for retry, waiting ${delay}ms before next attempt`)
    await sleep(delay)
  }
}
