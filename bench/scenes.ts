import { findStringStartTimes } from '../src/renderer/ai/scenes/findStringStartTimes'
import { median, type Report, timeOf } from './measuring'

const wordCount = 30_000
const sceneLength = 100
const quoteLength = 14

/** How long it takes to find, in three hours of speech, the sentences with which a language model starts the scenes. */
export async function run(report: Report): Promise<void> {
  const words = makeWords()
  const starts = Array.from({ length: wordCount / sceneLength }, (_, scene) => scene * sceneLength)
  const quote = (start: number) => words.slice(start, start + quoteLength).map(({ word }) => word)

  function measure(what: string, quotes: string[][], expected: number[], limit?: string) {
    const texts = quotes.map(words => `${words.join(' ')}.`)
    if (String(findStringStartTimes(words, texts)) !== String(expected))
      throw new Error(`Wrong places: ${what}`)
    const time = median([1, 2, 3].map(() => timeOf(() => findStringStartTimes(words, texts))))
    report(what, `${time.toFixed(0)} ms`, limit)
  }
  measure('place 300 exactly quoted scene starts', starts.map(quote), starts, '1000 ms')
  measure('place a misquoted one', [quote(15_000).with(6, 'misheard')], [15_000])
}

/** As in speech, a few words make up most of it: those make stretches look alike, and so cost the time. */
function makeWords() {
  let seed = 1
  return Array.from({ length: wordCount }, (_, index) => {
    seed = (seed * 48_271) % 2_147_483_647
    const rank = Math.floor(3000 ** (seed / 2_147_483_647))
    return { word: `w${rank.toString(36)}`, startTime: index, endTime: index + 1 }
  })
}
