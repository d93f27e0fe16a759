import type { Report } from './measuring'
import { type SpeechWindow, speechShapes, withSpeechWindow } from './speechWindow'
import { reportTimes } from './WindowMeter'

const ROUNDS = 60
const FRAMES = 240
const inputLimit = '16 / 33 ms'
const frameLimit = 'median 4 ms'

/** Editing in the real window. Two times are the median and the 95th percentile. */
export async function run(report: Report): Promise<void> {
  for (const [name, shape] of Object.entries(speechShapes)) {
    await withSpeechWindow(shape, opened =>
      measure(opened, (what, ...result) => report(`${name}: ${what}`, ...result)),
    )
  }
}

async function measure({ window, meter, openingTime }: SpeechWindow, report: Report): Promise<void> {
  const { mouse } = window.page
  const press = (key: string) => () => window.press(key)
  // Near the start, so that nearly all words move.
  const clickWord = (round: number) => mouse.click(400 + 300 * (round % 4), 240)
  report('from Open to a drawn document', `${openingTime.toFixed(0)} ms`, '1000 ms')

  reportTimes(report, 'click a word', await meter.timeInputs(ROUNDS, clickWord), inputLimit)
  reportTimes(report, 'delete a word', await meter.timeInputs(ROUNDS, press('Delete'), clickWord), inputLimit)
  reportTimes(report, 'undo', await meter.timeInputs(ROUNDS, press('Control+z')), inputLimit)
  await clickWord(0)
  reportTimes(
    report,
    'extend the selection',
    await meter.timeInputs(ROUNDS, press('Shift+ArrowRight')),
    inputLimit,
  )

  // Near the end, where whatever searches from the start takes longest.
  await window.press('Escape')
  await window.list.evaluate(list => list.scrollTo(0, list.scrollHeight))
  await window.list.locator('.transcript-item-text').nth(60).click()
  await window.press('Space')
  await window.button('Pause').waitFor()
  reportTimes(
    report,
    'a frame of playing',
    await meter.timeFrames(() => meter.waitForFrames(FRAMES)),
    frameLimit,
  )
  await window.press('Space')

  // A line and a half in every frame, up and down so that the short document suffices.
  const scroll = () =>
    window.list.evaluate(async (list, frames) => {
      let step = -120
      for (let frame = 0; frame < frames; frame++) {
        const before = list.scrollTop
        list.scrollTop += step
        if (list.scrollTop === before) step = -step
        await new Promise(requestAnimationFrame)
      }
    }, FRAMES)
  reportTimes(report, 'a frame of scrolling', await meter.timeFrames(scroll), frameLimit)

  await window.list.evaluate(list => list.scrollTo(0, list.scrollHeight / 2))
  await window.list.locator('path[d^=M][fill=white]').nth(8).waitFor()
  report('elements in the page', `${await meter.countElements()}`)
}
