import {
  registerHandler,
  registerHandlers,
  sendCommand,
  unregisterHandler,
} from '../../renderer/foundation/commands/commandBus'
import { embeddingDialogId } from '../../renderer/foundation/screen/interfaceConstants'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { strings } from '../../renderer/resources/strings'
import type { Rectangle, ShellView } from '../../shell/Shell'
import { openWebAddress } from '../requests/externalAddresses'
import { MainWindow } from './MainWindow'

/**
 * Pages of the maker's web site, shown inside the main window at a rectangle that the page chooses. They come from
 * outside: they reach none of the application's messages, and their links open in the browser.
 */
interface EmbeddedViewRequest extends Rectangle {
  url: string
  title: string
  script?: string
  bustCache?: boolean
}

const closeRequest = 'KelvistaPopupClose'

/** Tells only whether the page asked to be closed, whatever else it posts. */
const forwardCloseRequest = `addEventListener('message', event => { if (event.data === '${closeRequest}') send('${closeRequest}') })`

export function registerEmbeddedViewHandlers() {
  const { Urls } = Settings.deployment
  registerHandlers({
    showKelvistaMarketingView(_event, x, y, width, height) {
      const url = Urls.kelvistaMarketingIframeSrc
      const { title } = strings.errorMessage.kelvistaSyncError.couldNotFindKelvistaInstallForSync
      const view = createEmbeddedView({ url, title, x, y, width, height, script: forwardCloseRequest })
      const stopListening = view.onMessage(message => {
        if (message !== closeRequest) return
        stopListening()
        sendCommand('kelvistaMarketingCloseClicked')
      })
      registerOnce('closeKelvistaMarketingView', () => view.remove())
    },
    showOnboardingVideo(_event, x, y, width, height) {
      const url = Urls.onboardingVideoIframeSrc
      const title = strings.onboardingModal.gettingStartedHeader
      const view = createEmbeddedView({ url, title, x, y, width, height })
      registerOnce('closeOnboardingVideo', () => {
        view.setMuted(true)
        view.remove()
      })
    },
    showWhatsNewView(_event, x, y, width, height) {
      const view = createEmbeddedView({
        url: Urls.releaseNotesLatest,
        title: strings.whatsNewModal.whatsNewHeader,
        x,
        y,
        width,
        height,
        bustCache: true,
      })
      registerOnce('closeWhatsNewView', () => view.remove())
    },
    resizeBrowserView: (_event, { x, y, width, height }: Rectangle) =>
      setEmbeddedViewBounds(x, y, width, height),
  })
}

function createEmbeddedView({ url, title, script, bustCache, ...bounds }: EmbeddedViewRequest): ShellView {
  const view = MainWindow.get().addView({ title, script, holderId: embeddingDialogId })
  setEmbeddedViewBounds(bounds.x, bounds.y, bounds.width, bounds.height)
  view.onNewWindow(openWebAddress)
  view
    .load(url, bustCache ? { pragma: 'no-cache' } : undefined)
    .then(() => console.debug('An embedded page has loaded'))
    .catch(error => console.debug('An embedded page did not load', error))
  return view
}

/** Places the first view: one is shown at a time. */
function setEmbeddedViewBounds(x: number, y: number, width: number, height: number) {
  if (!MainWindow.isOpen()) return
  const bounds = { x: Math.floor(x), y: Math.floor(y), width: Math.floor(width), height: Math.floor(height) }
  MainWindow.get().views[0]?.setBounds(bounds)
}

function registerOnce(command: Parameters<typeof registerHandler>[0], handler: () => void) {
  const runOnce = () => {
    unregisterHandler(command, runOnce)
    handler()
  }
  registerHandler(command, runOnce)
}
