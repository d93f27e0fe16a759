import { expect, test } from 'vitest'
import { SPEECH_RATE } from '../../../engine/alignment/sound/SpeechSound'
import type { Recognizer, Speech } from '../recognizers/Recognizer'
import { SpokenLanguages } from './SpokenLanguages'
import { StretchReader } from './StretchReader'

/** Two stretches of live speech, of which the recogniser gets only the first words. Gives how it was asked for each. */
async function readTwo(secondsOfHearing: number) {
  let now = 20
  const heard: Speech[] = []
  const recognizer: Recognizer = {
    width: 1,
    readsAcrossPauses: true,
    writesFillers: true,
    longestLive: 28,
    async recognize(speech) {
      now += secondsOfHearing
      heard.push(speech)
      return { text: 'only this' }
    },
  }
  const aligner = {
    align: async ({ start }: { start: number }) => [
      { text: 'only this', start, end: start + 1, isAdded: false },
    ],
  }
  const reader = new StretchReader(recognizer, aligner, 'en', new SpokenLanguages(), time => now - time)
  const readAt = async (start: number) => {
    heard.length = 0
    const end = start + 20
    now = Math.max(now, end)
    const samples = new Int16Array(20 * SPEECH_RATE)
    const spoken = [{ start, end }]
    await reader.read(
      { samples, offset: start, start, end, spoken, followsPause: true, endsInPause: true },
      {},
    )
    return heard.map(speech => speech.isHurried)
  }
  return [await readAt(0), await readAt(20)]
}

test('what was missed is heard again, but not while live words are behind', async () => {
  const [first, second] = await readTwo(0.1)
  expect(first.length).toBeGreaterThan(5)
  expect(second).toEqual(first.map(() => false))
  expect(await readTwo(10)).toEqual([[false], [true]])
})
