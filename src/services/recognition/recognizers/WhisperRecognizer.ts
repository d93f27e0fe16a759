import { Helpers } from '../../../engine/node/programs/Helpers'
import type { TurnOptions } from '../../../engine/node/programs/Turns'
import { LONGEST_STRETCH, type Recognizer, type Speech } from './Recognizer'
import type { WhisperQuestion } from './whisperModel.process'

/** Whisper has learnt from subtitles, and describes what isn't speech as they do. */
const descriptionOfSound = /\[[^\]]*\]|\([^)]*\)|\*[^*]*\*|[♪♫]+/g

/** All languages, by Whisper in a process of its own. */
export class WhisperRecognizer implements Recognizer {
  /** It spreads one stretch over the cores by itself. */
  readonly width = 1
  /** It takes nearly as long for one word as for half a minute, and understands more from what is around. */
  readonly readsAcrossPauses = true
  readonly longestLive = LONGEST_STRETCH
  private readonly folder: string
  private readonly helper = new Helpers<WhisperQuestion, string>(
    new URL('./whisperModel.process.ts', import.meta.url),
  )

  constructor(folder: string) {
    this.folder = folder
  }

  warmUp(): void {
    // A failure shows again with the first speech.
    this.helper.ask({ folder: this.folder }).catch(() => {})
  }

  async recognize(speech: Speech, options: TurnOptions): Promise<string> {
    const text = await this.helper.ask({ folder: this.folder, speech }, options)
    return (
      text
        .replace(descriptionOfSound, ' ')
        // French sets marks apart, but only words get a time.
        .replace(/\s+([?!:;.,»]+)(?=\s|$)/g, '$1')
        .replace(/«\s+/g, '«')
    )
  }

  dispose(): void {
    this.helper.dispose()
  }
}
