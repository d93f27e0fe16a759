import { okAsync, ResultAsync } from 'neverthrow'
import { app_info_default } from '../../renderer/foundation/appInfo'
import { sendCommand } from '../../renderer/foundation/commands/commandBus'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { getLeadOver } from '../../renderer/foundation/values/versions'
import type { ShellApp } from '../../shell/Shell'
import { type Installation, OtherPackagesNeeded } from './Installation'
import {
  type DownloadProgress,
  fetchArchive,
  fetchRelease,
  type Release,
  type UpdateFeed,
} from './updateFeed'

const updateCheckIntervalMs = 3_600_000
const slowDownloadThresholdMs = 720_000

/** The files are exchanged when no window is left to tell of a failure: the next start learns of it by this. */
export const updateFailedSwitch = '--update-failed'

interface UpdateSetting {
  /** Without one, there is never an update. */
  feed: UpdateFeed | undefined
  installation: Installation
  app: Pick<ShellApp, 'version' | 'quit' | 'onQuit' | 'relaunch'>
  /** A download has used half the time of a slow one. */
  onSlowStart(): void
  /** A download has ended that took too long. */
  onSlowEnd(): void
  /** Tells the user, who gets this version in no other way. */
  onNewInstallationNeeded(version: string): void
}

/** Keeps the application up to date with the channel of the user's release ring. */
export class Updates {
  private readonly setting: UpdateSetting
  private currentUpdateChannel = app_info_default.getUpdateChannelForRing(Settings.releaseRing)
  private currentDownloadToken: AbortController | undefined
  private installsAtQuit = false
  /** It doesn't fit this installation, and isn't offered again in this run. */
  private unfitVersion: string | undefined

  constructor(setting: UpdateSetting) {
    this.setting = setting
  }

  /** Gives the release that is newer than this program, if there is one. */
  checkForUpdate(): ResultAsync<Release | undefined, unknown> {
    const { feed, app } = this.setting
    if (!feed) return okAsync(undefined)
    return ResultAsync.fromPromise(fetchRelease(feed, this.currentUpdateChannel), error => error).map(
      release => {
        if (!getLeadOver(release.version, app.version) || release.version === this.unfitVersion)
          return undefined
        console.log('Update available', release.version)
        return release
      },
    )
  }

  /** A check that fails is logged and finds nothing. */
  checkForUpdateSafe(): Promise<Release | undefined> {
    return this.checkForUpdate()
      .orTee(error => console.error('Unable to check for an update', error))
      .unwrapOr(undefined)
  }

  /** False when it was cancelled, or needs a new installation. */
  async downloadUpdate(release: Release, onProgress: (progress: DownloadProgress) => void = () => {}) {
    const { installation, onSlowStart, onSlowEnd, onNewInstallationNeeded } = this.setting
    console.log('Downloading update:', release.version)
    const download = new AbortController()
    const start = Date.now()
    const slowTimer = setTimeout(onSlowStart, slowDownloadThresholdMs / 2)
    this.currentDownloadToken = download
    Settings.updateDownloading = true
    try {
      const archive = await fetchArchive(release, download.signal, onProgress)
      await installation.prepare(release.version, archive, download.signal)
      const duration = Date.now() - start
      console.log(`Update took ${duration} ms`)
      if (duration > slowDownloadThresholdMs) onSlowEnd()
      return true
    } catch (error) {
      if (download.signal.aborted) {
        console.log('Update download cancelled')
        return false
      }
      if (!(error instanceof OtherPackagesNeeded)) throw error
      console.warn(error.message)
      this.unfitVersion = release.version
      // Or each start would wait for it again.
      Settings.updateOnStart = false
      onNewInstallationNeeded(release.version)
      return false
    } finally {
      clearTimeout(slowTimer)
      if (this.currentDownloadToken === download) this.cancelUpdateDownload()
    }
  }

  cancelUpdateDownload(): void {
    this.currentDownloadToken?.abort()
    this.currentDownloadToken = undefined
    Settings.updateDownloading = false
  }

  /** What came from another channel is not installed. */
  switchUpdateChannel(channel: string): void {
    if (channel === this.currentUpdateChannel) return
    this.currentUpdateChannel = channel
    if (Settings.updateOnQuit) sendCommand('dismissNotification')
    Settings.updateOnQuit = false
    this.cancelUpdateDownload()
    this.setting.installation.forget()
  }

  /** Downloads an update in the background, and tells the page of it. Never fails. */
  async notifyIfUpdateAvailable(): Promise<void> {
    console.log('notify if available')
    const channel = this.currentUpdateChannel
    const release = await this.checkForUpdateSafe()
    if (!release || this.currentDownloadToken || channel !== this.currentUpdateChannel) return
    if (release.version !== this.setting.installation.waitingVersion) {
      sendCommand('updateAvailable')
      const isDownloaded = await this.downloadUpdate(release).catch(error => {
        console.error('Unable to download the update', error)
        return false
      })
      if (!isDownloaded) {
        // Or the page would show a running download for ever.
        if (!this.currentDownloadToken) sendCommand('hideUpdateWidget')
        return
      }
    }
    sendCommand('updateReady')
    Settings.updateOnQuit = true
  }

  /** A page that loads slowly has missed what was sent. */
  repeatNews(): void {
    if (this.currentDownloadToken) sendCommand('updateAvailable')
    else if (Settings.updateOnQuit) sendCommand('updateReady')
  }

  startRegularUpdateChecks(): void {
    void this.notifyIfUpdateAvailable()
    setInterval(() => this.notifyIfUpdateAvailable(), updateCheckIntervalMs).unref()
  }

  /** Starts the program again afterwards, with these arguments. */
  quitAndInstallUpdate([program, ...args]: string[]): void {
    const { app, installation } = this.setting
    console.log('Quitting application and installing update')
    if (!this.installsAtQuit) {
      this.installsAtQuit = true
      app.onQuit(() => {
        try {
          installation.install()
        } catch (error) {
          console.error('Unable to install the update', error)
          app.relaunch([program, updateFailedSwitch, ...args])
        }
      })
    }
    app.relaunch([program, ...args])
    app.quit()
  }
}
