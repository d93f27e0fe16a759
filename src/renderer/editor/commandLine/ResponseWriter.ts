import { CLI_RESPONSE_FILE_FLAG } from '../../../cli/actionCatalog'
import { getGlobalOption } from '../../../cli/parseArguments'
import type { CliProgress } from '../../../cli/progressLine'
import { allSucceeded, type CliResponse, type Outcome } from '../../../cli/response'
import { minuteInMilliseconds, secondInMilliseconds } from '../../foundation/constants'
import { dirname, existsAndHasAccess, withRetry, writeFile } from '../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../foundation/system/nodeShim'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { sleep } from '../../foundation/tasks/scheduling'
import { Turns } from '../../foundation/tasks/Turns'

const LAST_WRITE_ATTEMPTS = 60

interface RunState {
  outcomes: readonly Outcome[]
  complete: boolean
  progress?: CliProgress
  minutes?: number
}

/**
 * Keeps the response file of one command line up to date, if its arguments name one. The client gives up on a file
 * that stays as it is, and neither a long recognition nor the wait behind another line has any news: so the minutes
 * are counted in it.
 */
export class ResponseWriter {
  private readonly args: readonly string[]
  private readonly writes = new Turns()
  private readonly leaving = new AbortController()
  private readonly timers = [
    setInterval(() => this.write({ minutes: (this.state.minutes ?? 0) + 1 }), minuteInMilliseconds),
    // Once it has its answer, it may go.
    setInterval(() => this.state.complete || this.lookForClient(), secondInMilliseconds),
  ]
  private state: RunState = { outcomes: [], complete: false }

  constructor(args: readonly string[]) {
    this.args = args
  }

  /** Cancelled when the client ends too early, as it does after Ctrl+C. It takes its folder away then. */
  get clientLeft(): CancelToken {
    return this.leaving.signal
  }

  /** False when it fails, as it does once the client has ended and taken its folder away. */
  async write(changes: Partial<RunState> = {}): Promise<boolean> {
    if (this.state.complete) return true
    const state = { ...this.state, ...changes }
    this.state = state
    // Nothing follows the last one, for which the client waits: a disk that is full may have room in a moment.
    for (let attempts = state.complete ? LAST_WRITE_ATTEMPTS : 1; ; await sleep(secondInMilliseconds)) {
      try {
        await this.writes.take(() => writeCliResponse(this.args, state))
        return true
      } catch (error) {
        console.error('Failed to write CLI progress:', error)
        await this.lookForClient()
        if (--attempts === 0 || this.clientLeft.aborted) return false
      }
    }
  }

  dispose(): void {
    for (const timer of this.timers) clearInterval(timer)
  }

  private async lookForClient(): Promise<void> {
    const path = getResponsePath(this.args)
    if (path && !(await existsAndHasAccess(dirname(path)))) this.leaving.abort(UserCanceledError)
  }
}

const getResponsePath = (args: readonly string[]) => getGlobalOption(args, CLI_RESPONSE_FILE_FLAG)

async function writeCliResponse(args: readonly string[], { outcomes, ...state }: RunState): Promise<void> {
  const path = getResponsePath(args)
  if (!path) return
  const response: CliResponse = { ok: allSucceeded(outcomes), actions: [...outcomes], ...state }
  const partial = `${path}.partial`
  await writeFile(partial, JSON.stringify(response))
  // Windows refuses this in the moment in which the client reads.
  await withRetry(() => getNodeShimForCurrentThread().fs.promises.rename(partial, path), 5, 20)
}
