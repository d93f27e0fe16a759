import { availableParallelism, freemem } from 'node:os'
import { type AskingOptions, Helpers } from '../../../engine/node/programs/Helpers'
import type { HeardSpeech } from './HeardSpeech'
import { LONGEST_STRETCH, type Recognizer, type Speech } from './Recognizer'
import type { WhisperQuestion } from './whisperModel.process'

/** Whisper has learnt from subtitles, and describes what isn't speech as they do. */
const descriptionOfSound = /\[[^\]]*\]|\([^)]*\)|\*[^*]*\*|[♪♫]+/g

/** One process gains little from more. */
const CORES_FOR_ONE = 4
/** Of memory that is free, for each process beyond the first. */
const BYTES_FOR_ONE = 3 * 2 ** 30

/** All languages, by Whisper in processes of its own. */
export class WhisperRecognizer implements Recognizer {
  readonly width: number
  /** It takes nearly as long for one word as for half a minute, and understands more from what is around. */
  readonly readsAcrossPauses = true
  readonly writesFillers = true
  readonly longestLive = LONGEST_STRETCH
  private readonly model: Pick<WhisperQuestion, 'folder' | 'threadCount'>
  private readonly helpers: Helpers<WhisperQuestion, HeardSpeech>

  constructor(folder: string) {
    const cores = availableParallelism()
    this.width = cores >= 2 * CORES_FOR_ONE && freemem() > BYTES_FOR_ONE ? 2 : 1
    this.model = { folder, threadCount: Math.ceil(cores / this.width) }
    this.helpers = new Helpers(new URL('./whisperModel.process.ts', import.meta.url), this.width)
  }

  warmUp(): void {
    // A failure shows again with the first speech.
    this.helpers.ask(this.model).catch(() => {})
  }

  async recognize(speech: Speech, options: AskingOptions): Promise<HeardSpeech> {
    const heard = await this.helpers.ask({ ...this.model, speech }, options)
    const text = heard.text
      .replace(descriptionOfSound, ' ')
      // French sets marks apart, but only words get a time.
      .replace(/\s+([?!:;.,»]+)(?=\s|$)/g, '$1')
      .replace(/«\s+/g, '«')
      // For a pause it writes "typography......unless", and that is no word.
      .replace(/(\.{2,}|…)(?=\p{L})/gu, '$1 ')
    return { ...heard, text }
  }

  dispose(): void {
    this.helpers.dispose()
  }
}
