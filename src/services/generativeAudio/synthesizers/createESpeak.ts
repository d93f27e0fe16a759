import { Helpers } from '../../../engine/node/programs/Helpers'
import { isReadable, withoutEmoji } from '../reading/readAloud'
import type { Passage, Speech, Synthesizer } from './Synthesizer'

/** eSpeak NG: many languages, by rules. */
export function createESpeak(processCount: number): Synthesizer {
  const source = new URL('./eSpeak.process.ts', import.meta.url)
  const helpers = new Helpers<Passage, Speech | undefined>(source, processCount)
  return {
    width: processCount,
    passageLength: 1,
    speak: (passage, signal) => {
      // It would name each letter of them, as "Chinese letter".
      const words = passage.words.map(word => (isReadable(word) ? withoutEmoji(word) : ''))
      return helpers.ask({ ...passage, words }, { signal })
    },
    dispose: () => helpers.dispose(),
  }
}
