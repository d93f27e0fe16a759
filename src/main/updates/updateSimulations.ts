import { app_info_default } from '../../renderer/foundation/appInfo'
import { sendCommand } from '../../renderer/foundation/commands/commandBus'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { sleep } from '../../renderer/foundation/tasks/scheduling'
import { createUpdateProgressWindow } from './updateProgressWindow'

// For the Debug menu: what an update looks like, without one.

const sampleVersion = `${app_info_default.version}-dev`

export async function simulateDownloadProgressWindow(): Promise<void> {
  const window = createUpdateProgressWindow()
  window.setVersion(sampleVersion)
  await simulateDownload(window.setProgress)
  window.close()
}

export async function showSampleProgressWindow(): Promise<void> {
  const window = createUpdateProgressWindow()
  window.setVersion(sampleVersion)
  await sleep(10_000)
  window.close()
}

export async function simulateInAppUpdate(): Promise<void> {
  sendCommand('dismissNotification')
  sendCommand('updateAvailable')
  Settings.updateDownloading = true
  await simulateDownload()
  Settings.updateDownloading = false
  sendCommand('updateReady')
}

async function simulateDownload(onProgress?: (percent: number) => void): Promise<void> {
  await sleep(2000)
  for (let percent = 0; percent <= 100; percent++) {
    onProgress?.(percent)
    await sleep(100)
  }
}
