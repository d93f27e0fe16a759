import type { CDPSession, Page } from 'playwright-core'
import { median, percentile, type Report } from './measuring'

interface TraceEvent {
  name: string
  /** Microseconds that its thread has run. */
  tts: number
  /** The same for how long it took. */
  tdur?: number
  pid: number
  tid: number
  args?: { data?: { message?: string } }
}

/** Milliseconds that the page's main thread ran. Waits don't count, nor what else the machine is doing. */
export interface WorkTime {
  /** Script, style and layout, with the collection of garbage and the passing on of events. */
  work: number
  /** Turning the result into a frame. */
  painting: number
}

const paintingSteps = new Set(['PrePaint', 'Paint', 'Layerize', 'Commit'])

/** Measures what a page in the real window has to do for a key, a click or a frame. */
export class WindowMeter {
  private readonly page: Page
  private readonly session: CDPSession

  static async attach(page: Page): Promise<WindowMeter> {
    return new WindowMeter(page, await page.context().newCDPSession(page))
  }

  private constructor(page: Page, session: CDPSession) {
    this.page = page
    this.session = session
  }

  /**
   * One time for each round: from the first key or button that `act` presses to the end of the frame that shows what it
   * has changed. What `prepare` does before doesn't count. Fails when a press changes nothing.
   */
  async timeInputs(
    rounds: number,
    act: (round: number) => Promise<unknown>,
    prepare?: typeof act,
  ): Promise<WorkTime[]> {
    const marks = await this.collectMarks(async () => {
      for (let round = 0; round < rounds; round++) {
        await prepare?.(round)
        await this.page.evaluate(waitUntilIdle)
        const answer = await this.page.evaluateHandle(markNextInput)
        await act(round)
        await answer.evaluate(({ shown }) => shown)
      }
    })
    return Array.from({ length: rounds }, (_, round) => subtract(marks[2 * round + 1], marks[2 * round]))
  }

  /** One time for each frame that begins while `act` runs, with all that happens until the next one. */
  async timeFrames(act: () => Promise<unknown>): Promise<WorkTime[]> {
    const marks = await this.collectMarks(async () => {
      const marking = await this.page.evaluateHandle(markFrames)
      await act()
      await marking.evaluate(({ stop }) => stop())
    })
    return marks.slice(1).map((mark, index) => subtract(mark, marks[index]))
  }

  waitForFrames(count: number): Promise<void> {
    return this.page.evaluate(async count => {
      for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame)
    }, count)
  }

  countElements(): Promise<number> {
    return this.page.evaluate(() => document.querySelectorAll('*').length)
  }

  /** A page can't read its thread's clock, but a trace notes it with every time stamp. */
  private async collectMarks(work: () => Promise<void>): Promise<WorkTime[]> {
    const events: TraceEvent[] = []
    const collect = ({ value }: { value: unknown[] }) => void events.push(...(value as TraceEvent[]))
    this.session.on('Tracing.dataCollected', collect)
    const traceConfig = { includedCategories: ['devtools.timeline'], excludedCategories: ['*'] }
    await this.session.send('Tracing.start', { traceConfig })
    try {
      await work()
    } finally {
      const complete = new Promise(resolve => this.session.once('Tracing.tracingComplete', resolve))
      await this.session.send('Tracing.end')
      await complete
      this.session.off('Tracing.dataCollected', collect)
    }
    const marks = events.filter(({ name, args }) => name === 'TimeStamp' && args?.data?.message === 'meter')
    if (marks.length < 2 || marks.some(({ tts }) => !tts))
      throw new Error("The trace doesn't tell the thread's times")
    const [{ pid, tid }] = marks
    const steps = events.filter(
      event => event.pid === pid && event.tid === tid && paintingSteps.has(event.name),
    )
    let painting = 0
    let paintedUntil = 0
    const times: WorkTime[] = []
    for (const { name, tts, tdur = 0 } of [...marks, ...steps].sort((one, other) => one.tts - other.tts)) {
      if (name === 'TimeStamp') times.push({ work: (tts - painting) / 1000, painting: painting / 1000 })
      // Steps lie inside of steps.
      else if (tts >= paintedUntil) [painting, paintedUntil] = [painting + tdur, tts + tdur]
    }
    return times
  }
}

const subtract = (later: WorkTime, earlier: WorkTime): WorkTime => ({
  work: later.work - earlier.work,
  painting: later.painting - earlier.painting,
})

/** The median and the 95th percentile of the work, and the median of the painting. */
export function reportTimes(report: Report, what: string, times: readonly WorkTime[], limit?: string): void {
  const work = times.map(time => time.work)
  const painting = median(times.map(time => time.painting)).toFixed(1)
  report(
    `${what} (+ ${painting} to paint)`,
    `${median(work).toFixed(1)} / ${percentile(work, 95).toFixed(1)} ms`,
    limit,
  )
}

// These run in the page.

async function waitUntilIdle(): Promise<void> {
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  await new Promise(resolve => requestIdleCallback(resolve, { timeout: 50 }))
}

function markNextInput() {
  const { promise: shown, resolve, reject } = Promise.withResolvers<void>()
  const givingUp = setTimeout(() => reject(new Error('The page shows nothing new')), 10_000)
  const listening = new AbortController()
  const afterFrame = new MessageChannel()
  afterFrame.port1.onmessage = () => {
    console.timeStamp('meter')
    clearTimeout(givingUp)
    resolve()
  }
  const changes = new MutationObserver(() => {
    changes.disconnect()
    requestAnimationFrame(() => afterFrame.port2.postMessage(null))
  })
  const onInput = (event: Event) => {
    if (event instanceof KeyboardEvent && ['Control', 'Shift', 'Alt'].includes(event.key)) return
    listening.abort()
    changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true })
    console.timeStamp('meter')
  }
  for (const type of ['keydown', 'pointerdown']) {
    addEventListener(type, onInput, { capture: true, signal: listening.signal })
  }
  return { shown }
}

function markFrames() {
  let frame = requestAnimationFrame(function mark() {
    console.timeStamp('meter')
    frame = requestAnimationFrame(mark)
  })
  return { stop: () => cancelAnimationFrame(frame) }
}
