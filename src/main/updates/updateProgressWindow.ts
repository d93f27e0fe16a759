import { app_info_default } from '../../renderer/foundation/appInfo'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { releaseNotesParameter, updateChannels } from '../../renderer/page/updateProgress/protocol'
import { palette } from '../../renderer/resources/palette'
import { shell } from '../preamble'
import { openWebAddress } from '../requests/externalAddresses'

/** What it is told while its page loads is shown afterwards. A window that fails holds no update up. */
export function createUpdateProgressWindow() {
  const window = shell.createWindow({
    title: app_info_default.name,
    width: 516,
    height: 380,
    resizable: false,
    backgroundColor: palette.mainWindowBackground,
  })
  window.onNewWindow(openWebAddress)
  const query = new URLSearchParams({ [releaseNotesParameter]: Settings.deployment.Urls.releaseNotesAll })
  const loaded = window.load(`${shell.pages.origin}/updateProgress.html?${query}`)
  const whenLoaded = (tell: () => void) =>
    void loaded
      .then(() => window.isDestroyed || tell())
      .catch(error => window.isDestroyed || console.warn('Unable to reach the update window', error))

  return {
    setVersion: (version: string) => whenLoaded(() => window.send(updateChannels.version, version)),
    setProgress: (percent: number) =>
      whenLoaded(() => {
        window.send(updateChannels.progress, percent)
        window.setProgressBar(percent / 100)
      }),
    close: () => window.destroy(),
    onClosed: (listener: () => void) => window.onClosed(listener),
  }
}
