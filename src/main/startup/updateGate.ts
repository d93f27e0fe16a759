import { exitCode } from '../../cli/exitCode'
import { isHeadlessCliInvocation } from '../../cli/parseArguments'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { isE2eTestMode } from '../../renderer/foundation/system/environment'
import { plugInPlaces } from '../plugInPlaces'
import { shell } from '../preamble'

/** True when an update takes over and the start must not go on. */
export async function runStartupUpdateGate(): Promise<boolean> {
  if (isHeadlessCliInvocation(process.argv)) return blockActionsOfOldVersion()

  Settings.updateInProgress = true
  if (isE2eTestMode()) return false
  if (Settings.simulateUpdate) {
    console.log('Simulating an update! app will now exit.')
    shell.app.exit(exitCode.ok)
    return true
  }
  if (!mayUpdate() || !Settings.updateOnStart || !plugInPlaces.updates) return false

  console.log('Update on startup enabled, checking for update...')
  try {
    return await plugInPlaces.updates.runStartupUpdate()
  } catch (error) {
    console.error('Error during startup update check', error)
    shell.app.exit(exitCode.startupUpdateFailed)
    return true
  }
}

export const mayUpdate = () => process.env.VERBOLO_NO_UPDATE !== 'true'

async function blockActionsOfOldVersion(): Promise<boolean> {
  try {
    const version = await plugInPlaces.updates?.checkForUpdate()
    if (!version) return false
    console.log(`Update ${version} is available; blocking headless CLI actions`)
    shell.app.exit(exitCode.cliUpdateAvailable)
    return true
  } catch (error) {
    console.error('Failed checking for updates before headless CLI actions', error)
    return false
  }
}
