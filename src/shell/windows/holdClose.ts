import type { BrowserPage } from '../browser/BrowserPage'

/**
 * Keeps the page where it is. The page asks before it is left, and the browser tells the shell instead of the user;
 * when no navigation went before, the user wants to close the window. Returns how to allow the shell's own loads.
 */
export function holdClose(page: BrowserPage, onCloseRequest: () => void) {
  let isAllowed = false
  let navigation: { reason: string; time: number } | undefined
  page.on('Page.frameRequestedNavigation', ({ frameId, reason, disposition }) => {
    if (frameId === page.targetId && disposition === 'currentTab') navigation = { reason, time: Date.now() }
  })
  page.on('Page.javascriptDialogOpening', ({ type }) => {
    if (type !== 'beforeunload') return
    // Some never ask to leave the page, such as one to another place in it.
    const current = navigation && Date.now() - navigation.time < 1000 ? navigation : undefined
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
      // A page that nobody has used yet may be left without a question.
      await page.run(() => {})
    },
  }
}
