// The client: the process that a shell starts with actions. An instance runs them and answers through a file.
import { join } from 'node:path'
import { CLI_RESPONSE_FILE_FLAG, INTERACTIVE_FLAG, RESULT_FILE_FLAG } from '../../cli/actionCatalog'
import { exitCode } from '../../cli/exitCode'
import { parseCliArguments } from '../../cli/invocation'
import { explainMisspelledAction } from '../../cli/misspelledAction'
import { getGlobalOption, type HostAction, toHostActions } from '../../cli/parseArguments'
import { allSucceeded, cliUnavailableError, getMessage, type Outcome, toFailure } from '../../cli/response'
import { channelFeatures } from '../../renderer/foundation/settings/featureSwitches'
import { explainFileError } from '../../renderer/model/project/files/explainFileError'
import { asksForSomething, isProject } from './CommandLines'
import { type CliHostDependencies, cliHostDependencies } from './cliHostDependencies'
import { findIgnoredArguments, resolveCliPathOptions, toForwardedArguments } from './forwarding'
import { Printer } from './Printer'
import { waitForCliResponse } from './waitForCliResponse'

/** Gives the exit code. */
export async function runCliHost(
  args: readonly string[],
  options: { dependencies?: Partial<CliHostDependencies> } = {},
): Promise<number> {
  const dependencies = { ...cliHostDependencies, ...options.dependencies }
  const ignored = findIgnoredArguments(args)
  let resultFile: string | undefined
  let actions: HostAction[]
  try {
    resultFile = parseCliArguments(args).workflow.resultFile
    const misspelled = !asksForSomething(ignored) && explainMisspelledAction(ignored)
    if (misspelled) throw new Error(misspelled)
    actions = toHostActions(args).map(action => resolveCliPathOptions(action, dependencies.cwd()))
  } catch (error) {
    return refuseArguments(args, error, dependencies)
  }

  if (ignored.length > 0)
    dependencies.writeOutput('stderr', `Ignored before the first action: ${ignored.join(' ')}`)
  const outcomes = await runActions(args, actions, dependencies)
  try {
    writeCliResultFile(dependencies, resultFile, outcomes)
  } catch (error) {
    const reason = explainFileError(error).message
    const message = `Unable to write ${RESULT_FILE_FLAG} ${JSON.stringify(resultFile)}: ${reason}`
    dependencies.writeOutput('stderr', `Verbolo CLI failed.\n${message}`)
    return exitCode.genericError
  }
  return outcomes.length > 0 && allSucceeded(outcomes) ? exitCode.ok : exitCode.genericError
}

function refuseArguments(args: readonly string[], error: unknown, dependencies: CliHostDependencies): number {
  dependencies.writeOutput('stderr', `Verbolo CLI failed.\n${getMessage(error)}`)
  try {
    writeCliResultFile(dependencies, getGlobalOption(args, RESULT_FILE_FLAG), [toFailure('arguments', error)])
  } catch {
    // That very option may be what is wrong.
  }
  return exitCode.invalidArguments
}

/** Prints the outcomes as they come. */
async function runActions(
  args: readonly string[],
  actions: readonly HostAction[],
  dependencies: CliHostDependencies,
): Promise<Outcome[]> {
  const printer = new Printer(args, actions, dependencies.writeOutput)
  if (!channelFeatures.verboloCli) {
    const outcomes = actions.map(({ kind }) => toFailure(kind, cliUnavailableError))
    printer.printResponse({ actions: outcomes })
    return outcomes
  }

  let folder: string | undefined
  try {
    folder = dependencies.makePrivateFolder()
    const responsePath = join(folder, `verbolo-cli-${process.pid}-${dependencies.now()}.json`)
    const forwarded = [
      ...toForwardedArguments(actions),
      ...(args.includes(INTERACTIVE_FLAG) ? [INTERACTIVE_FLAG] : []),
      `${CLI_RESPONSE_FILE_FLAG}=${responsePath}`,
    ]
    return await waitForCliResponse(args, forwarded, responsePath, dependencies, response =>
      printer.printResponse(response),
    )
  } catch (error) {
    const failure = toFailure('connect', error)
    printer.printOutcome(failure)
    return [failure]
  } finally {
    if (folder) dependencies.removeFolder(folder)
  }
}

function writeCliResultFile(
  { writeTextFile }: CliHostDependencies,
  path: string | null | undefined,
  actions: readonly Outcome[],
): void {
  if (!path) return
  if (isProject(path)) throw new Error('It would take the place of a project.')
  writeTextFile(path, `${JSON.stringify({ ok: allSucceeded(actions), actions }, null, 2)}\n`)
}
