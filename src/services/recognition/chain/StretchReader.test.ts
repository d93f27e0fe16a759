import { expect, test, vi } from 'vitest'
import { SPEECH_RATE } from '../../../engine/alignment/sound/SpeechSound'
import type { Recognizer, Speech } from '../recognizers/Recognizer'
import { SpokenLanguages } from './SpokenLanguages'
import { StretchReader } from './StretchReader'

/** Twenty seconds of speech, of which the recogniser gets only the first words. Gives how it was asked. */
async function read(isHurried: boolean) {
  const heard: Speech[] = []
  const recognizer: Recognizer = {
    width: 1,
    readsAcrossPauses: true,
    writesFillers: true,
    longestLive: 28,
    async recognize(speech) {
      heard.push(speech)
      return { text: 'only this' }
    },
  }
  const aligner = {
    align: async ({ start }: { start: number }) => [
      { text: 'only this', start, end: start + 1, isAdded: false },
    ],
  }
  const reader = new StretchReader(recognizer, aligner, 'en', new SpokenLanguages())
  const span = { start: 0, end: 20 }
  const samples = new Int16Array(20 * SPEECH_RATE)
  const stretch = { samples, offset: 0, ...span, spoken: [span], followsPause: true, endsInPause: true }
  const onDraft = vi.fn()
  await reader.read(stretch, { isHurried, onDraft })
  expect(onDraft).toHaveBeenCalledTimes(isHurried ? 0 : 1)
  return heard.map(speech => speech.isHurried)
}

test('what was missed is heard again, but not in haste', async () => {
  const careful = await read(false)
  expect(careful.length).toBeGreaterThan(5)
  expect(careful).not.toContain(true)
  expect(await read(true)).toEqual([true])
})
