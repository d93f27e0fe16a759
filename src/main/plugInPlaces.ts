/**
 * What the start calls in parts of the application that may be missing from a build. Each part sets its own place
 * when it loads; while a place is empty, the start goes on without it.
 */
export const plugInPlaces: {
  updates?: Updates
  commandLineClient?: (args: readonly string[]) => Promise<number>
} = {}

export interface Updates {
  /** The version of the update that is available, if there is one. */
  checkForUpdate(): Promise<string | null>
  /** True when an update was downloaded: it is installed in a moment, and the start ends. */
  runStartupUpdate(): Promise<boolean>
  startRegularUpdateChecks(): void
  quitAndInstallUpdate(): void
  notifyIfUpdateAvailable(): void
  simulateInAppUpdate(): void
  showDownloadProgress(isSimulated: boolean): void
}
