import { exitCode } from '../../cli/exitCode'
import { isHeadlessCliInvocation } from '../../cli/parseArguments'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { isE2eTestMode } from '../../renderer/foundation/system/environment'
import { shell } from '../preamble'
import { runStartupUpdate } from '../updates/runStartupUpdate'
import type { Updates } from '../updates/Updates'

/** True when an update takes over and the start must not go on. */
export async function runStartupUpdateGate(updates: Updates): Promise<boolean> {
  if (isHeadlessCliInvocation(process.argv)) return blockActionsOfOldVersion(updates)

  Settings.updateInProgress = true
  if (isE2eTestMode()) return false
  if (Settings.simulateUpdate) {
    console.log('Simulating an update! app will now exit.')
    shell.app.exit(exitCode.ok)
    return true
  }
  if (!mayUpdate() || !Settings.updateOnStart) return false

  console.log('Update on startup enabled, checking for update...')
  const isInstalling = await runStartupUpdate(updates)
  if (isInstalling.isOk()) return isInstalling.value
  console.error('Error during startup update check', isInstalling.error)
  shell.app.exit(exitCode.startupUpdateFailed)
  return true
}

export const mayUpdate = () => process.env.VERBOLO_NO_UPDATE !== 'true'

async function blockActionsOfOldVersion(updates: Updates): Promise<boolean> {
  const release = await updates
    .checkForUpdate()
    .orTee(error => console.error('Failed checking for updates before headless CLI actions', error))
    .unwrapOr(undefined)
  if (!release) return false
  console.log(`Update ${release.version} is available; blocking headless CLI actions`)
  shell.app.exit(exitCode.cliUpdateAvailable)
  return true
}
