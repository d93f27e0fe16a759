import { CLI_RESPONSE_FILE_FLAG } from '../../../cli/actionCatalog'
import { getGlobalOption } from '../../../cli/parseArguments'
import type { CliProgress } from '../../../cli/progressLine'
import { allSucceeded, type CliResponse, type Outcome } from '../../../cli/response'
import { withRetry, writeFile } from '../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../foundation/system/nodeShim'
import { Turns } from '../files/Turns'

interface RunState {
  outcomes: readonly Outcome[]
  complete: boolean
  progress: CliProgress | null
}

/** Keeps the response file of one command line up to date. The complete response is the last. */
export class ResponseWriter {
  private readonly args: readonly string[]
  private readonly writes = new Turns()
  private state: RunState = { outcomes: [], complete: false, progress: null }

  constructor(args: readonly string[]) {
    this.args = args
  }

  /** Never fails: what has begun goes on to its save, also when the client is gone. */
  async write(changes: Partial<RunState>): Promise<void> {
    if (this.state.complete) return
    this.state = { ...this.state, ...changes }
    const { outcomes, complete, progress } = this.state
    await this.writes
      .take(() => writeCliResponse(this.args, outcomes, complete, progress))
      .catch(error => console.error('Failed to write CLI progress:', error))
  }
}

/** Does nothing where the arguments name no file. */
export async function writeCliResponse(
  args: readonly string[],
  outcomes: readonly Outcome[],
  complete = true,
  progress: CliProgress | null = null,
): Promise<void> {
  const path = getGlobalOption(args, CLI_RESPONSE_FILE_FLAG)
  if (!path) return
  const response: CliResponse = {
    ok: allSucceeded(outcomes),
    actions: [...outcomes],
    complete,
    progress: progress ?? undefined,
  }
  const partial = `${path}.partial`
  await writeFile(partial, JSON.stringify(response))
  // Windows refuses this in the moment in which the client reads.
  await withRetry(() => getNodeShimForCurrentThread().fs.promises.rename(partial, path), 5, 20)
}
