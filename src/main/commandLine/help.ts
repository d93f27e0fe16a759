// Also a bundle of its own, with which the command `verbolo` answers before anything else is loaded.
import { exitCode } from '../../cli/exitCode'
import { getCliHelpText } from '../../cli/helpText'
import { app_info_default } from '../../renderer/foundation/appInfo'
import {
  defaults,
  getOverrideVariable,
  isOnByDefault,
} from '../../renderer/foundation/settings/featureSwitchTable'
import { loadUserEnvironment } from '../userEnvironment'

/** Gives the exit code. */
export function printHelp(): Promise<number> {
  return new Promise(resolve => {
    process.stdout.once('error', () => {})
    process.stdout.write(`${getCliHelpText()}\n`, error => {
      if (error) process.stderr.write(`Verbolo CLI failed to write output: ${error.message}\n`)
      resolve(error ? exitCode.genericError : exitCode.ok)
    })
  })
}

/** What `channelFeatures.verboloCli` would say, which needs the whole shell. */
export function isCommandLineOn(): boolean {
  loadUserEnvironment()
  const channel = process.env.VERBOLO_FEATURE_CHANNEL || app_info_default.channel
  const override = process.env[getOverrideVariable(channel, 'verboloCli')]
  return override === undefined
    ? isOnByDefault(defaults.verboloCli, channel)
    : override.toLowerCase() === 'true'
}
