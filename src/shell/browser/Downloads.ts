import { copyFile, mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { ShellDialogs, ShellLog } from '../Shell'
import type { Browser } from './Browser'

interface DownloadParts {
  browser: Browser
  dialogs: ShellDialogs
  /** Holds what is on its way. */
  folder: string
  getDownloadsFolder(): string
  log: ShellLog
}

/** Asks where a file that a page offers should go, while it already arrives. */
export class Downloads {
  private readonly parts: DownloadParts
  private readonly running = new Map<string, PromiseWithResolvers<boolean>>()

  constructor(parts: DownloadParts) {
    this.parts = parts
  }

  /** At each start of the browser. */
  async watch() {
    const { browser, folder } = this.parts
    browser.on('Browser.downloadWillBegin', ({ guid, suggestedFilename }) => {
      this.save(guid, suggestedFilename).catch(error => this.parts.log.error('A download failed', error))
    })
    browser.on('Browser.downloadProgress', ({ guid, state }) => {
      if (state !== 'inProgress') this.running.get(guid)?.resolve(state === 'completed')
    })
    const behavior = { behavior: 'allowAndName', downloadPath: folder, eventsEnabled: true }
    await browser.send('Browser.setDownloadBehavior', behavior)
  }

  private async save(id: string, name: string) {
    const { browser, dialogs, folder, getDownloadsFolder } = this.parts
    const arrived = Promise.withResolvers<boolean>()
    this.running.set(id, arrived)
    const file = join(folder, id)
    try {
      await mkdir(folder, { recursive: true })
      const { canceled, filePath } = await dialogs.showSaveDialog({
        defaultPath: join(getDownloadsFolder(), name),
      })
      if (canceled) await browser.send('Browser.cancelDownload', { guid: id }).catch(() => {})
      else if (await arrived.promise) await copyFile(file, filePath)
      else throw new Error(`${name} did not arrive.`)
    } finally {
      this.running.delete(id)
      await rm(file, { force: true })
    }
  }
}
