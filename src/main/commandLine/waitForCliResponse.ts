import { dirname } from 'node:path'
import { ACTION_IDS } from '../../cli/actionCatalog'
import type { CliResponse, Outcome } from '../../cli/response'
import type { CliHostDependencies } from './cliHostDependencies'
import { type Instance, reachInstance } from './reachInstance'

/** Since the last change of the response: recognition on this computer may need much longer as a whole. */
const CLI_RESPONSE_TIMEOUT_MS = 660_000
const CLI_RESPONSE_POLL_INTERVAL_MS = 200
const MINUTE_MS = 60_000
/** The response changes every minute. Where it doesn't, the disk may have filled up. */
const LONGEST_USUAL_SILENCE_MS = 75_000
const shortestPause = 10
const longestWaitForQuit = 30_000

/** Has an instance run the line, and reports every new response. Throws when no complete one comes. */
export async function waitForCliResponse(
  args: readonly string[],
  forwarded: readonly string[],
  responsePath: string,
  dependencies: CliHostDependencies,
  onResponse: (response: CliResponse) => void,
): Promise<Outcome[]> {
  const { readResponse, checkRoom, sleep } = dependencies
  // The sum of the pauses, and not by the clock: the computer may have slept, and the instance with it.
  let silence = 0
  let lastText: string | null = null
  let nextCheck = LONGEST_USUAL_SILENCE_MS
  const instance = await reachInstance(args, forwarded, dependencies)

  while (true) {
    // First: an instance may answer and end between two looks.
    const text = readResponse(responsePath)
    if (text !== null && text !== lastText) {
      lastText = text
      silence = 0
      nextCheck = LONGEST_USUAL_SILENCE_MS
      const response: CliResponse = JSON.parse(text)
      onResponse(response)
      if (response.complete !== false) {
        const last = response.actions.at(-1)
        if (last?.action === ACTION_IDS.QUIT && last.ok) await waitForEnd(instance, dependencies)
        return response.actions
      }
    }
    if (instance.ending || silence >= nextCheck) {
      checkRoom(dirname(responsePath))
      nextCheck += MINUTE_MS
    }
    if (instance.ending) throw new Error(instance.ending)
    if (silence >= CLI_RESPONSE_TIMEOUT_MS) {
      throw new Error(`Verbolo did not respond within ${CLI_RESPONSE_TIMEOUT_MS / 1000}s`)
    }
    // Most actions answer within moments, so the pauses begin short.
    const pause = Math.min(shortestPause + silence / 4, CLI_RESPONSE_POLL_INTERVAL_MS)
    await sleep(pause)
    silence += pause
  }
}

/** The next line of a script would otherwise reach the instance that is just quitting. */
async function waitForEnd(instance: Instance, { now, sleep }: CliHostDependencies): Promise<void> {
  const deadline = now() + longestWaitForQuit
  while (!instance.ending && now() < deadline) await sleep(shortestPause)
}
