import type { Browser } from '../browser/Browser'
import type { BrowserPage } from '../browser/BrowserPage'
import type { ShellClipboard, Unsubscribe } from '../Shell'
import type { LoopbackServer } from '../server/LoopbackServer'

const path = '/.shell/service'

/** The browser's own ways to the system, for which a page has to ask: this one has no window. */
export class ServicePage implements ShellClipboard {
  private readonly browser: Browser
  private readonly address: string
  private page: Promise<BrowserPage> | undefined
  private written: Promise<unknown> = Promise.resolve()
  private sleepBlockers = 0

  constructor(browser: Browser, server: LoopbackServer) {
    this.browser = browser
    this.address = `${server.origin}${path}`
    server.serve(path, () => ({ headers: { 'content-type': 'text/html' }, body: '<!doctype html>' }))
  }

  async writeText(text: string) {
    const writing = this.open().then(page => page.run(text => navigator.clipboard.writeText(text), text))
    this.written = writing.catch(() => {})
    await writing
  }

  async readText() {
    // A paste right behind a cut must not find what was there before.
    await this.written
    const page = await this.open()
    return page.run(() => navigator.clipboard.readText())
  }

  /** Fails where the system offers no such thing. */
  async preventDisplaySleep(): Promise<Unsubscribe> {
    const page = await this.open()
    const id = ++this.sleepBlockers
    await page.run(holdWakeLock, id)
    return () => void page.run(releaseWakeLock, id).catch(() => {})
  }

  private open(): Promise<BrowserPage> {
    this.page ??= this.create().catch(error => {
      this.page = undefined
      throw error
    })
    return this.page
  }

  private async create(): Promise<BrowserPage> {
    const page = await this.browser.openWithoutWindow()
    void page.closed.then(() => {
      this.page = undefined
    })
    await page.send('Page.enable')
    // The clipboard and the display's sleep are only for pages that the user looks at.
    await page.send('Emulation.setFocusEmulationEnabled', { enabled: true })
    await page.navigate(this.address)
    return page
  }
}

/* These run in the page. */

async function holdWakeLock(id: number) {
  const locks = window as unknown as Record<string, WakeLockSentinel>
  locks[`wakeLock${id}`] = await navigator.wakeLock.request('screen')
}

async function releaseWakeLock(id: number) {
  const locks = window as unknown as Record<string, WakeLockSentinel>
  await locks[`wakeLock${id}`]?.release()
}
