import { setTimeout } from 'node:timers/promises'
import type { ProtocolRecord } from '../browser/BrowserConnection'
import type { BrowserPage } from '../browser/BrowserPage'
import type { Display } from '../Shell'

/** The displays of this machine. They come and go, so whoever places a window has them read anew. */
export class DisplayList {
  private displays: Display[] = []

  /** The primary one first. */
  readonly getAll = () => this.displays

  /** Any page will do. */
  async read(page: BrowserPage): Promise<void> {
    // Browsers have known the command only since the summer of 2025. The others keep the display of the start.
    const found = await page.send('Emulation.getScreenInfos').catch(() => undefined)
    if (found) this.displays = found.screenInfos.toSorted(comparePrimary).map(describeDisplay)
    else if (!this.displays.length) this.displays = await findOwnDisplay(page)
  }
}

const comparePrimary = (one: ProtocolRecord, other: ProtocolRecord) =>
  Number(other.isPrimary) - Number(one.isPrimary)

const describeDisplay = (screen: ProtocolRecord): Display => ({
  bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
  workArea: {
    x: screen.availLeft,
    y: screen.availTop,
    width: screen.availWidth,
    height: screen.availHeight,
  },
})

/** Every page knows at least the display that it is on. One that is just loading can't be asked for a moment. */
async function findOwnDisplay(page: BrowserPage): Promise<Display[]> {
  while (!page.isClosed) {
    const display = await page.run(describeOwnDisplay).catch(() => undefined)
    if (display) return [display]
    await setTimeout(20)
  }
  return []
}

/** Runs in a page. */
function describeOwnDisplay(): Display {
  const { width, height, availLeft, availTop, availWidth, availHeight } = screen as Screen &
    Record<'availLeft' | 'availTop', number>
  return {
    bounds: { x: availLeft, y: availTop, width, height },
    workArea: { x: availLeft, y: availTop, width: availWidth, height: availHeight },
  }
}
