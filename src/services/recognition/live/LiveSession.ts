import { PassThrough } from 'node:stream'
import { SampleJoiner } from '../../../engine/alignment/sound/SampleJoiner'
import { SPEECH_RATE } from '../../../engine/alignment/sound/SpeechSound'
import type { LiveResults } from '../../../protocols/listen'
import type { WithChain } from '../shareChain'
import { asLiveResults } from '../wireWords'

/** Recognises the sound of one recording while it arrives, whichever protocol brings it. */
export class LiveSession {
  /** Both fail with a sentence for the user. */
  readonly started: Promise<void>
  /** The last words have been sent, or nobody listens any more. */
  readonly finished: Promise<void>
  /**
   * Gives all that has gathered as one block, so a recogniser that is behind catches up in larger stretches. With the
   * usual limit it would hand on two seconds at a time.
   */
  private readonly sound = new PassThrough({ readableHighWaterMark: 2 ** 30 })
  private byteCount = 0
  private lastArrival = 0
  private readonly cancellation = new AbortController()

  constructor(withChain: WithChain, languageCode: string, send: (results: LiveResults) => void) {
    const start = Promise.withResolvers<void>()
    this.finished = withChain(this.cancellation.signal, async (chain, signal) => {
      const stretches = chain.listen(this.readBlocks(), languageCode, {
        signal,
        getAge: time => this.getAge(time),
      })
      start.resolve()
      for await (const words of stretches) if (words.length) send(asLiveResults(words))
    })
      .catch(error => {
        if (!this.cancellation.signal.aborted) throw error
      })
      .finally(() => this.sound.destroy())
    this.started = Promise.race([start.promise, this.finished])
    // Not every protocol tells of the start.
    this.started.catch(() => {})
  }

  write(bytes: Uint8Array): void {
    this.byteCount += bytes.length
    this.lastArrival = performance.now()
    if (this.sound.writable) this.sound.write(bytes)
  }

  end(): void {
    this.sound.end()
  }

  abandon(): void {
    this.cancellation.abort()
    this.sound.destroy()
  }

  /** It goes on after the stop. */
  private getAge(time: number): number {
    const soundBehind = this.byteCount / 2 / SPEECH_RATE - time
    return soundBehind + (performance.now() - this.lastArrival) / 1000
  }

  private async *readBlocks() {
    const joiner = new SampleJoiner()
    for await (const bytes of this.sound) yield joiner.take(bytes)
  }
}
