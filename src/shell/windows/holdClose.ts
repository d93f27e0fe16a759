import type { BrowserPage } from '../browser/BrowserPage'

/**
 * Keeps the page where it is. The page asks before it is left, and the browser tells the shell instead of the user;
 * when no navigation went before, the user wants to close the window. Returns how to allow the shell's own loads.
 */
export function holdClose(page: BrowserPage, onCloseRequest: () => void) {
  let isAllowed = false
  let navigation: { reason: string } | undefined
  page.on('Page.frameRequestedNavigation', ({ frameId, reason, disposition }) => {
    if (frameId !== page.targetId || disposition !== 'currentTab') return
    const requested = { reason }
    navigation = requested
    // Some never ask to leave the page, such as one to another place in it. The others do before the page's next turn.
    const forget = () => {
      if (navigation === requested) navigation = undefined
    }
    page.run(() => new Promise(resolve => setTimeout(resolve))).then(forget, forget)
  })
  page.on('Page.javascriptDialogOpening', ({ type }) => {
    if (type !== 'beforeunload') return
    const current = navigation
    navigation = undefined
    const isClose = !isAllowed && !current
    const accept = isAllowed || current?.reason === 'reload'
    page.send('Page.handleJavaScriptDialog', { accept }).catch(() => {})
    if (isClose) onCloseRequest()
  })
  return {
    async whileAllowed(load: () => Promise<void>) {
      isAllowed = true
      try {
        await load()
      } finally {
        isAllowed = false
        navigation = undefined
      }
      // A page that nobody has used yet may be left without a question. It may have been closed meanwhile.
      await page.run(() => {}).catch(() => {})
    },
  }
}
