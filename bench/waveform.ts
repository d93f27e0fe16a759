import type { Locator, Page } from 'playwright-core'
import { WaveformWindow } from '../e2e/editor/WaveformWindow'
import type { Report } from './measuring'
import { type SpeechWindow, speechShapes, withSpeechWindow } from './speechWindow'
import { reportTimes } from './WindowMeter'

const FRAMES = 180
const frameLimit = 'median 6 ms'
const stepLimit = 'median 16 ms'

/** The waveform in the real window, at its widest zoom. Two times are the median and the 95th percentile. */
export async function run(report: Report): Promise<void> {
  for (const name of ['3 hours', '3 minutes'] as const) {
    await withSpeechWindow(speechShapes[name], opened =>
      measure(opened, (what, ...result) => report(`${name}: ${what}`, ...result)),
    )
  }
}

async function measure({ window, meter }: SpeechWindow, report: Report): Promise<void> {
  const { page } = window
  const waveform = new WaveformWindow(page)
  const time = async (what: string, limit: string, act: () => Promise<unknown>) =>
    reportTimes(report, what, await meter.timeFrames(act), limit)
  const timeDrag = async (what: string, element: Locator, [right, down]: [number, number]) => {
    const [x, y] = await waveform.grab(element)
    await time(`a step of dragging ${what}`, stepLimit, () => movePointer(page, x, y, right, down))
    await page.mouse.move(x + right, y + down)
    const frames = await meter.timeFrames(async () => {
      await meter.waitForFrames(2)
      await page.mouse.up()
      await meter.waitForFrames(2)
    })
    report('the frame of its release', `${Math.max(...frames.map(({ work }) => work)).toFixed(1)} ms`)
  }
  const turnWheel = (steps: number, turns: { deltaY: number; ctrlKey?: boolean }[]) =>
    waveform.panel.evaluate(
      async (panel, { steps, turns }) => {
        for (let step = 0; step < steps; step++) {
          panel.dispatchEvent(new WheelEvent('wheel', turns[step % turns.length]))
          await new Promise(requestAnimationFrame)
        }
      },
      { steps, turns },
    )
  const scroll = { deltaY: 60 }
  const zoomIn = { deltaY: 125, ctrlKey: true }
  const zoomOut = { deltaY: -125, ctrlKey: true }
  await waveform.show()
  await waveform.zoom('widest')

  // Near the start, so that a silence moves nearly all words.
  await waveform.sound.click({ position: { x: 500, y: 150 } })
  await window.press('ArrowRight')
  await waveform.selection.waitFor()
  await timeDrag('the volume', page.getByTestId('volume-line'), [0, 90])
  await window.press('Control+Shift+t')
  await timeDrag('a boundary', page.getByText('|||').last(), [360, 0])
  await window.press('Control+Shift+t')
  await page.getByText('|||').last().waitFor({ state: 'detached' })
  await timeDrag('a silence', page.getByTestId('selected-words'), [360, 0])

  // Past the middle the waveform scrolls under the playhead.
  await waveform.sound.click({ position: { x: 1500, y: 150 } })
  await window.button('Play (Space)').click()
  await window.button('Pause').waitFor()
  await time('a frame of following playback', frameLimit, () => meter.waitForFrames(FRAMES))
  await window.button('Pause').click()
  await window.button('Play (Space)').waitFor()
  await time('a frame of scrolling', frameLimit, () => turnWheel(FRAMES, [scroll]))
  await time('a step of zoom', stepLimit, () => turnWheel(FRAMES, [zoomIn, zoomOut]))

  const session = await page.context().newCDPSession(page)
  const readMemoryAfter = async (steps: number) => {
    await turnWheel(steps, [zoomIn, scroll, zoomOut, scroll])
    await session.send('HeapProfiler.collectGarbage')
    const { usedSize, embedderHeapUsedSize, backingStorageSize } = await session.send('Runtime.getHeapUsage')
    return usedSize + embedderHeapUsedSize + backingStorageSize
  }
  const early = await readMemoryAfter(100)
  const growth = (await readMemoryAfter(900)) / early - 1
  report('more memory after 1,000 such steps than after 100', `${(100 * growth).toFixed(1)} %`, '10 %')
}

/** A step in every frame, which the driver's own mouse can't keep up. Its button has to be down. */
function movePointer(page: Page, x: number, y: number, right: number, down: number): Promise<void> {
  return page.evaluate(
    async ([x, y, right, down, frames]) => {
      for (let frame = 1; frame <= frames; frame++) {
        const place = { clientX: x + (right * frame) / frames, clientY: y + (down * frame) / frames }
        dispatchEvent(new PointerEvent('pointermove', { pointerId: 1, ...place }))
        await new Promise(requestAnimationFrame)
      }
    },
    [x, y, right, down, FRAMES],
  )
}
