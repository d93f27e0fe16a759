import { generativeAudioService } from '../src/services/generativeAudio/generativeAudioService'
import { askToSpeak } from '../src/services/generativeAudio/testing/askToSpeak'
import { startTestServices } from '../src/services/testing/startTestServices'
import type { Report } from './measuring'

const WORDS_OF_A_PAGE = 300
const english =
  'Last winter we finally visited the little shop on the corner, and the owner showed us a bill from 1999.'
const german =
  'Im letzten Winter besuchten wir endlich den kleinen Laden, und der Besitzer zeigte uns eine Rechnung von 1999.'

/** A page of text in one request, as MP3, from a service that has yet to start its synthesiser. */
export async function run(report: Report): Promise<void> {
  for (const [voice, sentence] of [
    ['flite-rms', english],
    ['flite-slt', english],
    ['flite-awb', english],
    ['espeak-de', german],
  ]) {
    await using services = await startTestServices([generativeAudioService])
    const words = sentence.split(' ')
    const text = Array.from({ length: WORDS_OF_A_PAGE }, (_, index) => words[index % words.length]).join(' ')
    const start = performance.now()
    const { alignments } = await askToSpeak(services, { text, voiceId: `microsoft-${voice}` })
    const seconds = (performance.now() - start) / 1000
    const multiple = alignments[0].wordEndTimes.at(-1)! / seconds
    report(`speaking a page with ${voice}`, `${multiple.toFixed(1)} × real time`, 'at least 5 ×')
  }
}
