import { existsSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { CLI_RESPONSE_FILE_FLAG } from '../../cli/actionCatalog'
import { getGlobalOption } from '../../cli/parseArguments'
import { type CliResponse, toFailure } from '../../cli/response'
import { replaceFile } from '../../shell/system/replaceFile'

/** Tells the client that has started this process why it ends. Once the page has run an action, it answers itself. */
export function answerFailedStart(cause: unknown, args: readonly string[] = process.argv): void {
  try {
    const path = getGlobalOption(args, CLI_RESPONSE_FILE_FLAG)
    // A client that has gone takes its folder away.
    if (!path || !existsSync(dirname(path))) return
    const answered: CliResponse | null = existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : null
    if (answered && (answered.complete !== false || answered.actions.length > 0)) return
    const response: CliResponse = { ok: false, actions: [toFailure('connect', cause)], complete: true }
    replaceFile(path, JSON.stringify(response), false)
  } catch (error) {
    console.error('Unable to tell the command line what is wrong', error)
  }
}
