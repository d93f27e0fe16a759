import { ACTION_IDS } from '../../../cli/actionCatalog'
import { exitCode } from '../../../cli/exitCode'
import { type Invocation, parseCliArguments } from '../../../cli/invocation'
import { toFailure } from '../../../cli/response'
import { sendCommand } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { Turns } from '../files/Turns'
import type { ProjectEditor } from '../ProjectEditor'
import { createCliProgressReporter } from './cliProgress'
import {
  checkActionBesideLogin,
  getCliAuthenticationError,
  isBlockedByDialog,
  waitForSignInCheck,
} from './preconditions'
import { ResponseWriter, writeCliResponse } from './ResponseWriter'

/** Runs the command lines that reach the page, one after another, and answers each client through its file. */
export class CommandLineRunner {
  private readonly editor: ProjectEditor
  private readonly cliQueue = new Turns()
  private isFirstLine = true

  constructor(editor: ProjectEditor) {
    this.editor = editor
  }

  /** Never fails: a mistake in a script must not end the application, which may hold somebody's work. */
  runCli(args: readonly string[]): Promise<void> {
    return this.cliQueue
      .take(() => this.run(args))
      .catch(error => console.error('Verbolo CLI failed:', error))
  }

  private async run(args: readonly string[]): Promise<void> {
    const isStartedForThis = this.isFirstLine && Settings.headlessMode
    this.isFirstLine = false
    if (this.editor.quitWithoutPrompt) {
      return writeCliResponse(args, [toFailure('connect', strings.errorMessage.cliIsQuitting)])
    }
    let actions: Invocation[]
    try {
      actions = parseCliArguments(args).workflow.actions
    } catch (error) {
      return refuse(args, 'arguments', error)
    }
    // Fails where the client has given up and taken its folder away: nobody expects these actions any more.
    await writeCliResponse(args, [], false)

    const includesLogin = actions.some(({ id }) => id === ACTION_IDS.LOGIN)
    await waitForSignInCheck()
    const authenticationError = includesLogin ? null : getCliAuthenticationError(isStartedForThis)
    if (authenticationError) return refuse(args, 'connect', authenticationError)
    return this.execute(args, actions, includesLogin)
  }

  private async execute(args: readonly string[], actions: Invocation[], includesLogin: boolean) {
    const response = new ResponseWriter(args)
    const stopReporting = createCliProgressReporter(progress => response.write({ progress }))
    try {
      if (!includesLogin && (await isBlockedByDialog())) {
        await response.write({
          outcomes: [toFailure('dialog', strings.errorMessage.cliBlockedByDialog)],
          complete: true,
        })
        return endIfHeadless()
      }
      const outcomes = await this.editor.actionExecutor.executeActions(actions, {
        onProgress: (outcomes, complete) => response.write({ outcomes, complete }),
        beforeAction: includesLogin ? checkActionBesideLogin : undefined,
      })
      const failed = outcomes.find(outcome => !outcome.ok)
      if (failed) console.error(`Verbolo CLI failed: --${failed.action}: ${failed.error || 'failed'}`)
    } finally {
      stopReporting()
    }
  }
}

async function refuse(args: readonly string[], action: string, reason: unknown): Promise<void> {
  console.error('Verbolo CLI failed:', reason)
  await writeCliResponse(args, [toFailure(action, reason)]).finally(endIfHeadless)
}

/** Without a window nobody could remove the obstacle. */
function endIfHeadless(): void {
  if (Settings.headlessMode) sendCommand('exit', exitCode.genericError)
}
