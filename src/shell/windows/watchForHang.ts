import type { BrowserPage } from '../browser/BrowserPage'

/** In seconds. They are counted, not read from the clock, which also runs while the machine sleeps. */
const patience = 10
const timeBetweenQuestions = 30

interface HangListener {
  /** False while the page stands still for a good reason, or nobody could be asked. */
  isWatched(): boolean
  /** Runs again from time to time. The signal is set off when the page answers after all, or is closed. */
  onHang(isOver: AbortSignal): void
}

/**
 * The browser leaves the user's wish to close a window to its page, and tells nobody while that hangs. So the page is
 * asked for a sign of life all the time. Returns how to stop that.
 */
export function watchForHang(page: BrowserPage, { isWatched, onHang }: HangListener): () => void {
  let silence: { seconds: number; end: AbortController } | undefined
  let browserAnswers = true
  function endSilence() {
    silence?.end.abort()
    silence = undefined
  }
  const timer = setInterval(() => {
    if (!silence) {
      silence = { seconds: 0, end: new AbortController() }
      void page.ping().then(endSilence)
      return
    }
    // While the whole browser stands still, as on a computer without memory, its pages are as well as before.
    if (!browserAnswers) return
    browserAnswers = false
    void page.pingBrowser().then(() => {
      browserAnswers = true
    })
    silence.seconds = isWatched() ? silence.seconds + 1 : 0
    if (silence.seconds % timeBetweenQuestions === patience) onHang(silence.end.signal)
  }, 1000).unref()
  return () => {
    clearInterval(timer)
    endSilence()
  }
}
