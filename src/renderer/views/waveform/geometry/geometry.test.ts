/*
 * Checks the arithmetic between time and pixels: zooming, dragging, following the playhead, ruler
 * ticks and word boxes. The cases start from a calculator built by one helper, scroll or rescale
 * it, and compare offsets, times or labels with numbers worked out by hand. At the helper's
 * default scale a second is 100 pixels, so most expected offsets are simply seconds times 100,
 * less a place in the panel.
 */
import { describe, expect, test } from 'vitest'
import { emptySelectionRange } from '../../../model/transcript/selection/SelectionRange'
import { editRate, speech, units } from '../../../model/transcript/testing/speech'
import { layOutWords } from '../drawing/layOutWords'
import { formatTime, getRulerTicks } from '../drawing/rulerTicks'
import { type Followed, PlayheadFollower } from './PlayheadFollower'
import { WaveformCalculator } from './WaveformCalculator'
import { samplesPerSegmentToZoomValue, zoomValueToSamplesPerSegment } from './zoom'

/** 1000 pixels of 100 seconds. */
function open(samplesPerSegment = 480, sampleRate = 48_000, seconds = 100) {
  const calculator = new WaveformCalculator(editRate, sampleRate)
  // Only whole segments count, so 100.009 seconds still give 10,000 of them and the last 9
  // milliseconds lie behind the row's end.
  const segmentCount = Math.floor((seconds * sampleRate) / samplesPerSegment)
  // The scale was 0 until here, so this counts as a resize and not as a zoom, and the view begins
  // at offset 0.
  calculator.updateDimensions(1000, samplesPerSegment, segmentCount, units(seconds))
  return calculator
}

test('the zoom control maps onto samples per segment and back', () => {
  const zooms = [0.5, 1, 10, 100, 500, 900, 1000, 2000]
  // Zoom 10 is a third of the way on the logarithmic range: 441 - 440 / 3 gives 294. Values beyond
  // the control's range, 0.5 and 2000, end at its limits.
  expect(zooms.map(zoom => zoomValueToSamplesPerSegment(zoom, 44_100))).toEqual([
    441, 441, 294, 148, 45, 8, 1, 1,
  ])
  expect([44_100, 48_000].map(rate => samplesPerSegmentToZoomValue(190, rate))).toEqual([51, 66])
})

test.each([
  ['the playhead where it is', 22, 4200],
  ['a playhead on the right edge', 30, 5000],
  ['the centre when the playhead is out of sight', 3, 4500],
])('a zoom keeps %s', (_name, playhead, offset) => {
  const calculator = open()
  // The view now shows seconds 20 to 30. Second 22 sits at x 200; at twice the scale it is at
  // 4400, so the offset must become 4200.
  calculator.scrollViewPort(2000)
  calculator.updateDimensions(1000, 240, 20_000, units(100), units(playhead))
  expect(calculator.getOffsetX()).toBe(offset)
})

test('a drag stays a pixel inside edges that can scroll, and inside a project shorter than the panel', () => {
  const calculator = open(480, 48_000, 100.009)
  const reach = (shown: WaveformCalculator) => [-50, 2000].map(x => shown.getDragTime(x) / editRate)
  expect(reach(calculator)).toEqual([0, 9.99])
  // Far too long a scroll stops at 10,000 - 1000 = 9000. There the left edge can still scroll and
  // gives up a pixel, 90.01, while the right one reaches the true end.
  calculator.scrollViewPort(1e6)
  expect(reach(calculator)).toEqual([90.01, 100.009])
  expect(reach(open(480, 48_000, 2.009))).toEqual([0, 2.009])
})

test('hours at the closest zoom become an element little wider than the panel', () => {
  const calculator = open(1, 48_000, 10_800)
  calculator.scrollViewPort(400_000_000)
  // The row is 518,400,000 pixels wide here; both ends are cut 200 pixels outside the panel.
  expect(calculator.getShownPlace([0, units(10_800)])).toEqual({ left: -200, width: 1400 })
  expect(layOutWords(speech('long 10800'), calculator, 400_000_000)).toMatchObject([
    { start: -200, end: 1200 },
  ])
})

describe('following', () => {
  /** The view's offset after each update. */
  function follow(scrollingMode: Followed['scrollingMode'], ...updates: Partial<Followed>[]): number[] {
    // One calculator and one follower serve the whole sequence, since each result depends on the
    // updates before it.
    const calculator = open()
    const follower = new PlayheadFollower(calculator)
    let state: Followed = { scrollingMode, time: 0, selection: emptySelectionRange, isPlaying: false }
    return updates.map(update => {
      state = { ...state, ...update }
      follower.updateViewPort(state)
      return calculator.getOffsetX()
    })
  }
  const playing = (...seconds: number[]) => seconds.map(time => ({ time: units(time), isPlaying: true }))
  const seek = (seconds: number) => ({ time: units(seconds), isPlaying: false })
  // Time and playing are left out, so they stay as the update before had them and only the
  // selection changes.
  const select = (start: number, end: number, isIntermediateSelection = false): Partial<Followed> => ({
    selection: {
      currentSelection: [units(start), units(end)],
      selectionDirection: 'none',
      isIntermediateSelection,
    },
  })

  test('centered shows empty room at both ends', () => {
    expect(follow('centered', ...playing(0, 6, 100))).toEqual([-500, 100, 9500])
  })

  test('paging turns when the playhead leaves, either way', () => {
    // Second 10 is x 1000, just outside the panel, and so turns the page. Second 99 would begin at
    // 9900 but is held at 9000.
    expect(follow('paging', ...playing(0, 9.5, 10, 19, 4, 99))).toEqual([0, 0, 1000, 1000, 400, 9000])
  })

  test('tracking holds the playhead once it is past the centre, until a seek', () => {
    // Second 5 is exactly the centre and doesn't lock yet; second 6 locks at x 600, so second 7
    // scrolls by 100. The seek to 50 centres the playhead at 5000 - 500.
    const offsets = follow('tracking', ...playing(0, 5, 6, 7, 7, 8), seek(3), seek(50), ...playing(51, 99))
    expect(offsets).toEqual([0, 0, 0, 100, 100, 200, 200, 4500, 4500, 9000])
  })

  test('tracking shows a selection once it is settled, and a wide one from its start', () => {
    // The empty update comes first because a range is new only against an earlier update. 30 to 32
    // is centred on 3100; 50 to 70 doesn't fit and starts 50 pixels in.
    expect(follow('tracking', {}, select(20, 21, true), select(30, 32), select(50, 70))).toEqual([
      0, 0, 2600, 4950,
    ])
  })
})

test.each([
  [441, 44_100, 0, 200, ['0:00', '0:02']],
  [190, 44_100, -300, 232.1, ['0:00', '0:01']],
  [1, 44_100, 44_300, 176.4, ['0:01.004', '0:01.008']],
  [8, 48_000, 200, 186, ['0:00.031', '0:00.062']],
])('the ruler at %i samples a pixel and %i Hz', (samplesPerSegment, rate, offset, distance, labels) => {
  const calculator = open(samplesPerSegment, rate)
  // Unbounded, as one case begins before the project's start, where no ticks may appear.
  calculator.viewPort.setOffset(offset, false)
  const { ticks, spacing } = getRulerTicks(calculator)
  expect(spacing).toBeCloseTo(distance, 1)
  expect(ticks.slice(0, 2).map(({ label }) => label)).toEqual(labels)
  // The ticks mustn't drift apart from the spacing; a pixel is allowed because each x is cut to
  // whole samples.
  expect(Math.abs(ticks.at(-1)!.x - ticks[0].x - spacing * (ticks.length - 1))).toBeLessThanOrEqual(1)
})

test('times are cut off, not rounded', () => {
  const times = [formatTime(59.9999, true), formatTime(1.005, true), formatTime(3725, false)]
  expect(times).toEqual(['0:59.999', '0:01.005', '1:02:05'])
})

test('narrow words share a box until it is wide enough, but never with a wide one', () => {
  // At 2 pixels a word, a, b and c fill 6 pixels; that box is no longer narrow, so d opens its
  // own.
  const places = layOutWords(speech('a 0.02 b 0.02 c 0.02 d 0.02 wide 20 unseen 1'), open(), 0)
  expect(
    places.map(({ word, start, end }) => `${word.text} ${Math.round(start)}-${Math.round(end)}`),
  ).toEqual(['a 0-6', 'd 6-8', 'wide 8-1200'])
})
