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
import { downloadArchive } from './downloadArchive'
import { unpackModel } from './unpackModel'

const progressType = 'inputDialog'

/** Installs the local aligner's models for the page, and shows it how far that is. */
export class AlignerInstaller {
  /** By the model's name. They never fail. */
  private readonly running = new Map<string, Promise<void>>()
  /** There is one progress display, which belongs to the download that began last. */
  private currentModel: string | undefined

  /** A failed download is told through the progress display, and ends with "finishInstallingAligner" too. */
  async installAlignerForLanguage(code: string): Promise<void> {
    if (!willAlignerRunForLanguage(code)) {
      return console.info(
        `Alignment does not run for language code ${code}, skipping aligner model installation (main)`,
      )
    }
    try {
      const model = requireAlignerModel(code)
      // Before any wait, or a second request would download it again.
      if (!this.running.has(model))
        this.running.set(
          model,
          this.install(model).finally(() => this.running.delete(model)),
        )
      await this.running.get(model)
      sendCommand('finishInstallingAligner')
    } catch (error) {
      console.error(error)
      sendCommand('failedInstallingAligner', error)
    }
  }

  async waitForAlignerInstallForLanguage(code: string): Promise<void> {
    const model = getAlignerModelForLanguageCode(code)
    if (model) await this.running.get(model)
  }

  async isAlignerReadyForLanguage(code: string): Promise<boolean> {
    return alignerModelFilesPresent(requireAlignerModel(code))
  }

  private async install(model: string): Promise<void> {
    const show = <Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>) =>
      this.currentModel === model && sendCommand(command, ...args)
    try {
      if (await alignerModelFilesPresent(model)) return
      this.currentModel = model
      sendCommand('showUpdateWidget', 'alignerUpdate', true)
      await simulateTrouble(model)
      const archive = await downloadArchive(
        new URL(getAlignerArchivePath(model), Settings.cdnUrl),
        model,
        progress => show('updateProgress', { progressType, ...progress }),
      )
      await unpackModel(archive, model, await getAlignerModelsDirectoryPath(model))
      show('updateProgress', { progressType, value: 100, estimatedFinish: Date.now() + 1 })
      console.info(`Successfully installed aligner language model ${model}`)
    } catch (error) {
      console.error('NVX aligner bundle installation failed: ', error)
      void reportErrorAsWarning(error)
      show('failProgress', progressType, strings.errorMessage.alignerInstall.alignerBundleFailed)
    } finally {
      show('hideUpdateWidget')
      show('resetProgress', progressType)
      if (this.currentModel === model) this.currentModel = undefined
    }
  }
}

async function alignerModelFilesPresent(model: string): Promise<boolean> {
  const paths = await getAlignerConfigPathsForModel(model)
  const present = await Promise.all(paths.map(path => existsAndHasAccess(path)))
  const missing = paths.filter((_, index) => !present[index]).map(path => basename(path))
  // A model that was never installed lacks them all, which is nothing to wonder about.
  if (missing.length > 0 && missing.length < paths.length) {
    console.debug(`Could not locate ${missing.join(', ')} for ${model} at ${dirname(paths[0])}`)
  }
  return missing.length === 0
}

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
