import { expect, test } from 'vitest'
import { randomFrom } from '../../../engine/testing/random'
import { SpeechSplitter } from './SpeechSplitter'

const STEP = 0.032

/** Each sign is 8 steps, about a quarter of a second: "#" is speech, "-" quiet speech, "." none, and "'" a click. */
function split(pattern: string, longest = 28) {
  const splitter = new SpeechSplitter(longest)
  const steps = [...pattern].flatMap(sign =>
    Array.from({ length: 8 }, (_, i) => (sign === "'" && i > 2 ? '.' : sign)),
  )
  return [
    ...steps.map(sign => splitter.step(sign === '.' ? 0.1 : 0.9, sign === '#' ? 20 : 10)),
    splitter.finish(steps.length * STEP),
  ]
    .filter(stretch => stretch !== undefined)
    .map(({ start, end, followsPause, endsInPause }) =>
      [followsPause ? '' : '…', start.toFixed(2), '-', end.toFixed(2), endsInPause ? '' : '…'].join(''),
    )
}

test.each([
  ['a short pause stays inside', '....##.##....', 28, ['0.77-2.55']],
  ['half a second splits', '##..##', 28, ['0.00-0.76', '0.77-1.54']],
  ['a click is no speech', "....'....", 28, []],
  ['speech without a pause is cut where it is quietest', '#-####-####..', 2.5, ['0.00-1.60…', '…1.60-3.07']],
])('%s', (_name, pattern, longest, expected) => {
  expect(split(pattern, longest)).toEqual(expected)
})

test('no stretch ends sooner than was said before it did', () => {
  const random = randomFrom(5)
  const splitter = new SpeechSplitter(5)
  let [isSpeaking, earliestEnd] = [false, 0]
  for (let step = 0; step < 20_000; step++) {
    if (random.below(isSpeaking ? 100 : 12) === 0) isSpeaking = !isSpeaking
    const stretch = splitter.step(Number(isSpeaking), random.next())
    if (stretch) expect(stretch.end).toBeGreaterThanOrEqual(earliestEnd)
    earliestEnd = splitter.earliestEnd
  }
})
