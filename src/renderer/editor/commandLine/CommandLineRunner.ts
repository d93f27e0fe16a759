import { ACTION_IDS } from '../../../cli/actionCatalog'
import { exitCode } from '../../../cli/exitCode'
import { type Invocation, parseCliArguments } from '../../../cli/invocation'
import { toFailure } from '../../../cli/response'
import { sendCommand } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import { sleep } from '../../foundation/tasks/scheduling'
import { Turns } from '../../foundation/tasks/Turns'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'
import type { ActionsExecutor } from './ActionsExecutor'
import { createCliProgressReporter } from './cliProgress'
import {
  checkActionBesideLogin,
  getCliAuthenticationError,
  isBlockedByDialog,
  waitForSignInCheck,
} from './preconditions'
import { ResponseWriter } from './ResponseWriter'

const openingPollInterval = 20

interface Host {
  readonly project: VerboloProject
  readonly quitWithoutPrompt: boolean
  hasFailedLine: boolean
  readonly actionExecutor: Pick<ActionsExecutor, 'executeActions'>
}

/** Runs the command lines that reach the page, one after another, and answers each client through its file. */
export class CommandLineRunner {
  private readonly editor: Host
  private readonly cliQueue = new Turns()
  private isFirstLine = true
  private openings = 0

  constructor(editor: Host) {
    this.editor = editor
  }

  /** Never fails: a mistake in a script must not end the application, which may hold somebody's work. */
  runCli(args: readonly string[]): Promise<void> {
    const response = new ResponseWriter(args)
    return this.cliQueue
      .take(() => this.run(args, response))
      .catch(error => console.error('Verbolo CLI failed:', error))
      .finally(() => response.dispose())
  }

  /** A start that names a project returns at once: the next line of a script means that project, not the old one. */
  async holdLinesDuring(opening: Promise<void>): Promise<void> {
    this.openings++
    await opening.finally(() => this.openings--)
  }

  private async run(args: readonly string[], response: ResponseWriter): Promise<void> {
    const isStartedForThis = this.isFirstLine && Settings.headlessMode
    this.isFirstLine = false
    if (this.editor.quitWithoutPrompt) {
      await response.write({
        outcomes: [toFailure('connect', strings.errorMessage.cliIsQuitting)],
        complete: true,
      })
      return
    }
    let actions: Invocation[]
    try {
      actions = parseCliArguments(args).workflow.actions
    } catch (error) {
      return this.refuse(response, 'arguments', error)
    }
    const { clientLeft } = response
    const endIfForgotten = () => {
      if (isStartedForThis && clientLeft.aborted && !this.editor.quitWithoutPrompt) this.endWithoutWork()
    }
    // Whoever has given up waiting doesn't expect these actions any more, and whoever can't be answered would wait.
    if (!(await response.write())) return isStartedForThis ? this.endWithoutWork() : undefined

    await waitForSignInCheck()
    const includesLogin = actions.some(({ id }) => id === ACTION_IDS.LOGIN)
    const authenticationError = includesLogin ? null : getCliAuthenticationError(isStartedForThis)
    if (authenticationError) return this.refuse(response, 'connect', authenticationError)

    const stopReporting = createCliProgressReporter(progress => void response.write({ progress }))
    try {
      while (this.openings > 0 && !(await isBlockedByDialog())) await sleep(openingPollInterval)
      if (!includesLogin && (await isBlockedByDialog())) {
        return await this.refuse(response, 'dialog', strings.errorMessage.cliBlockedByDialog)
      }
      const outcomes = await this.editor.actionExecutor.executeActions(actions, {
        clientLeft,
        onProgress: (outcomes, complete) => response.write({ outcomes, complete }),
        beforeAction: includesLogin ? checkActionBesideLogin : undefined,
      })
      const failed = outcomes.find(outcome => !outcome.ok)
      if (failed) console.error(`Verbolo CLI failed: --${failed.action}: ${failed.error || 'failed'}`)
    } finally {
      stopReporting()
      endIfForgotten()
    }
  }

  private async refuse(response: ResponseWriter, action: string, reason: unknown): Promise<void> {
    console.error('Verbolo CLI failed:', reason)
    this.editor.hasFailedLine = true
    await response.write({ outcomes: [toFailure(action, reason)], complete: true })
    // Nobody sees the obstacle, so the next line begins afresh.
    this.endWithoutWork()
  }

  /** An instance without a window ends, but not at the cost of what earlier lines have made. */
  private endWithoutWork(): void {
    if (Settings.headlessMode && !this.editor.project.isDirty()) sendCommand('exit', exitCode.genericError)
  }
}
