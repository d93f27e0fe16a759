import type { HostAction } from '../../cli/parseArguments'
import { formatCliProgress } from '../../cli/progressLine'
import type { CliResponse, Outcome } from '../../cli/response'
import type { CliHostDependencies } from './cliHostDependencies'

type WriteOutput = CliHostDependencies['writeOutput']

const printedKeys = ['filePath', 'count', 'duration', 'wordCount', 'status']

/** Turns the growing responses of one command line into lines, each outcome and each step of progress once. */
export class Printer {
  private readonly args: readonly string[]
  private readonly write: WriteOutput
  private unmatched: readonly HostAction[]
  private printedCount = 0
  private progressLine: string | undefined

  constructor(args: readonly string[], actions: readonly HostAction[], write: WriteOutput) {
    this.args = args
    this.unmatched = actions
    this.write = write
  }

  /** Progress belongs to the action that runs, so in the end it stands before the last outcome or the failure. */
  printResponse({ actions, complete, progress }: Omit<CliResponse, 'ok'>): void {
    const failure = actions.findIndex(outcome => !outcome.ok)
    const beforeLast = complete === false ? actions.length : actions.length - 1
    this.printUpTo(actions, failure < 0 ? beforeLast : failure)
    const line = progress && formatCliProgress(progress)
    if (line && line !== this.progressLine) this.write('stdout', line)
    this.progressLine = line
    this.printUpTo(actions, actions.length)
  }

  printOutcome(outcome: Outcome): void {
    const index = this.unmatched.findIndex(({ kind }) => kind === outcome.action)
    const options = this.unmatched[index]?.options ?? {}
    this.unmatched = this.unmatched.slice(index + 1)
    if (outcome.ok) {
      this.write('stdout', formatCompletedActionLine({ kind: outcome.action, options }, outcome.result))
    } else {
      const error = outcome.error || `--${outcome.action} failed`
      this.write('stderr', `Verbolo CLI failed.\nCommand: ${JSON.stringify(this.args)}\n${error}`)
    }
  }

  private printUpTo(outcomes: readonly Outcome[], end: number): void {
    while (this.printedCount < end) this.printOutcome(outcomes[this.printedCount++])
  }
}

function formatCompletedActionLine(
  { kind, options }: { kind: string; options: HostAction['options'] },
  result: object,
): string {
  const values: Record<string, unknown> = { ...result }
  values.filePath ??= options['file-path']
  const pairs = printedKeys
    .filter(key => values[key] !== undefined && values[key] !== null)
    .map(key => `${key}=${JSON.stringify(values[key])}`)
  return `Completed --${kind}${pairs.length ? `: ${pairs.join(' ')}` : ''}`
}
