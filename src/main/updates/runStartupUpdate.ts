import { err, ok, type Result } from 'neverthrow'
import { showRetryDialog } from '../../renderer/foundation/dialogs/nativeDialogs'
import { strings } from '../../renderer/resources/strings'
import { shell } from '../preamble'
import type { Updates } from './Updates'
import type { Release } from './updateFeed'
import { createUpdateProgressWindow } from './updateProgressWindow'

const quitAndInstallDelayMs = 3000

/** The update that the user has put off until this start. True when it was downloaded, and is installed in a moment. */
export async function runStartupUpdate(updates: Updates): Promise<Result<boolean, unknown>> {
  const release = await updates.checkForUpdateSafe()
  if (!release) return ok(false)
  try {
    await shell.app.whenReady()
    const isDownloaded = await downloadUpdateWithProgressWindow(updates, release)
    if (isDownloaded) {
      console.log('Update downloaded')
      // Nothing of what this start was asked for has been done.
      setTimeout(() => updates.quitAndInstallUpdate(process.argv.slice(1)), quitAndInstallDelayMs)
    }
    return ok(isDownloaded)
  } catch (error) {
    console.error('Error updating', error)
    if (await showRetryDialog(strings.errorMessage.update)) shell.app.relaunch()
    return err(error)
  }
}

/** Who closes the window gets the editor as it is. */
async function downloadUpdateWithProgressWindow(updates: Updates, release: Release): Promise<boolean> {
  const window = createUpdateProgressWindow()
  window.setVersion(release.version)
  const stopListening = window.onClosed(() => updates.cancelUpdateDownload())
  let isDownloaded = false
  try {
    isDownloaded = await updates.downloadUpdate(release, ({ percent, transferred, total }) => {
      console.log(`Downloaded ${percent}% (${transferred}/${total})`)
      window.setProgress(percent)
    })
    return isDownloaded
  } finally {
    stopListening()
    if (!isDownloaded) window.close()
  }
}
