import { Helpers } from '../../../engine/node/programs/Helpers'
import type { Passage, Speech, Synthesizer } from './Synthesizer'

/** eSpeak NG: many languages, by rules. */
export function createESpeak(processCount: number): Synthesizer {
  const source = new URL('./eSpeak.process.ts', import.meta.url)
  const helpers = new Helpers<Passage, Speech | undefined>(source, processCount)
  return {
    width: processCount,
    passageLength: 1,
    speak: (passage, signal) => helpers.ask(passage, { signal }),
    dispose: () => helpers.dispose(),
  }
}
