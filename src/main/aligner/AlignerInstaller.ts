/*
 * Brings the aligner's model for a language onto the disk and keeps the page informed by commands.
 * A language code is turned into a model name, and requests for the same model share one
 * installation through a map of promises. An installation checks the files, downloads the archive
 * into memory and unpacks it. It handles its own errors, so those who wait for it go on after a
 * failure too and must check the files to know the outcome.
 */
import { basename, dirname } from 'node:path'
import { getAlignerArchivePath } from '../../protocols/alignerModels'
import {
  getAlignerConfigPathsForModel,
  getAlignerModelsDirectoryPath,
} from '../../renderer/alignment/alignerPaths'
import { reportErrorAsWarning } from '../../renderer/foundation/cloud/reporting/reportErrorAsWarning'
import type { ArgumentsOf } from '../../renderer/foundation/commands/commandArguments'
import { sendCommand } from '../../renderer/foundation/commands/commandBus'
import type { CommandName } from '../../renderer/foundation/commands/commandTable'
import {
  getAlignerModelForLanguageCode,
  requireAlignerModel,
  willAlignerRunForLanguage,
} from '../../renderer/foundation/settings/alignerLanguages'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { existsAndHasAccess } from '../../renderer/foundation/system/files'
import { sleep } from '../../renderer/foundation/tasks/scheduling'
import { strings } from '../../renderer/resources/strings'
import { type DownloadProgress, downloadArchive } from './downloadArchive'
import { unpackModel } from './unpackModel'

const progressType = 'inputDialog'

/** Installs the local aligner's models for the page, and shows it how far that is. */
export class AlignerInstaller {
  /** The running installations, by the model's name. They never fail. */
  private readonly alignerModelInstallPromises = new Map<string, Promise<void>>()
  /** There is one progress display, which belongs to the download that began last. */
  private currentAlignerModelInstallName: string | undefined

  /** A failed download is told through the progress display, and ends with "finishInstallingAligner" too. */
  async installAlignerForLanguage(code: string): Promise<void> {
    // Such a language gets no command at all, neither finished nor failed.
    if (!willAlignerRunForLanguage(code)) {
      return console.info(
        `Alignment does not run for language code ${code}, skipping aligner model installation (main)`,
      )
    }
    try {
      const model = requireAlignerModel(code)
      if (this.alignerModelInstallPromises.has(model)) {
        await this.waitForAlignerModelInstall(model)
      } else {
        // The installation waits at least once, for the check of the files, before it can remove
        // its entry. So the entry is set first and removed later, never the other way round.
        const install = this.installAlignerModel(model)
        // Before any wait, or a second request would download it again.
        this.alignerModelInstallPromises.set(model, install)
        await install
      }
      // Each caller sends this, also one that only waited for another's download.
      sendCommand('finishInstallingAligner')
    } catch (error) {
      // A failed download doesn't get here, but a language without a model does.
      console.error(error)
      sendCommand('failedInstallingAligner', error)
    }
  }

  /**
   * Starts nothing: without a running installation it returns at once, whether or not the model is
   * there.
   */
  async waitForAlignerInstallForLanguage(code: string): Promise<void> {
    const model = getAlignerModelForLanguageCode(code)
    if (model) await this.waitForAlignerModelInstall(model)
  }

  /**
   * Rejects for a language without a model, where the waiting above just returns.
   */
  async isAlignerReadyForLanguage(code: string): Promise<boolean> {
    return alignerModelFilesPresent(requireAlignerModel(code))
  }

  private async waitForAlignerModelInstall(model: string): Promise<void> {
    const install = this.alignerModelInstallPromises.get(model)
    if (!install) return
    console.info(`Aligner model install ${model} is already in progress, waiting for completion`)
    await install
  }

  private async installAlignerModel(model: string): Promise<void> {
    // Speaks only while the display belongs to this model. If a second model's download begins
    // during the first, the first one's progress, failure and hiding are no longer shown.
    const show = <Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>) =>
      this.currentAlignerModelInstallName === model && sendCommand(command, ...args)
    try {
      // The `finally` below runs for this return too and removes the entry. It sends nothing then,
      // as the display was not taken.
      if (await alignerModelFilesPresent(model)) return
      this.currentAlignerModelInstallName = model
      sendCommand('showUpdateWidget', 'alignerUpdate', true)
      await downloadAlignerModel(model, progress => show('updateProgress', { progressType, ...progress }))
      // The download itself stops at 99, so 100 is reached only when the files are unpacked.
      show('updateProgress', { progressType, value: 100, estimatedFinish: Date.now() + 1 })
      console.info(`Successfully installed aligner language model ${model}`)
    } catch (error) {
      console.error('NVX aligner bundle installation failed: ', error)
      // Not waited for, so that a slow report doesn't hold up the page's message.
      void reportErrorAsWarning(error)
      show('failProgress', progressType, strings.errorMessage.alignerInstall.alignerBundleFailed)
    } finally {
      // Removed after a failure too, so that the next request tries again and doesn't get the old
      // promise.
      this.alignerModelInstallPromises.delete(model)
      // Both commands must go out before the name is cleared, or `show` would drop them.
      show('hideUpdateWidget')
      show('resetProgress', progressType)
      // A download that began later may own the display by now, and must keep it.
      if (this.currentAlignerModelInstallName === model) this.currentAlignerModelInstallName = undefined
    }
  }
}

async function alignerModelFilesPresent(model: string): Promise<boolean> {
  const paths = await getAlignerConfigPathsForModel(model)
  const present = await Promise.all(paths.map(path => existsAndHasAccess(path)))
  // Results are matched to paths by index, as `Promise.all` keeps their order.
  const missing = paths.filter((_, index) => !present[index]).map(path => basename(path))
  // A model that was never installed lacks them all, which is nothing to wonder about.
  if (missing.length > 0 && missing.length < paths.length) {
    console.debug(`Could not locate ${missing.join(', ')} for ${model} at ${dirname(paths[0])}`)
  }
  return missing.length === 0
}

async function downloadAlignerModel(
  model: string,
  onProgress: (progress: DownloadProgress) => void,
): Promise<void> {
  await simulateTrouble(model)
  const address = new URL(getAlignerArchivePath(model), Settings.cdnUrl)
  // The archive is complete in memory before unpacking starts, so a broken connection leaves no
  // half of a model on the disk.
  const archive = await downloadArchive(address, model, onProgress)
  await unpackModel(archive, model, await getAlignerModelsDirectoryPath(model))
}

/**
 * Runs inside the installation's `try`, so a simulated error takes the same way to the page as a
 * real one.
 */
async function simulateTrouble(model: string) {
  if (Settings.debugAddFiveSecondDelayToAlignerModelDownload) {
    console.info(`DEBUG: waiting 5 seconds during aligner model download for ${model}`)
    await sleep(5000)
  }
  const { failAlignerModelDownload, failDutchAlignerModelDownload } = Settings.errorSimulation
  const place = 'in aligner-setup-main downloadAndExtractZipWithProgress()'
  if (failAlignerModelDownload) throw new Error(`This is a simulated error ${place}`)
  if (failDutchAlignerModelDownload && model.includes('dutch')) {
    throw new Error(`This is a simulated error for dutch models ${place}`)
  }
}
