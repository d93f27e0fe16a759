import { PassThrough } from 'node:stream'
import { setTimeout } from 'node:timers/promises'
import { SampleJoiner } from '../../../engine/alignment/sound/SampleJoiner'
import type { LiveResults } from '../../../protocols/listen'
import type { WithChain } from '../shareChain'
import { asLiveResults } from '../wireWords'

/** After the stop. A client waits 20 seconds, and then hangs up. */
const MILLISECONDS_FOR_BETTER_WORDS = 15_000
const MILLISECONDS_FOR_WORDS = 19_500

interface LiveOptions {
  readonly languageCode: string
  /** Words then come sooner, and may get better ones in their place. */
  readonly wantsInterim: boolean
  readonly send: (results: LiveResults) => void
}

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
  private readonly stop = Promise.withResolvers<void>()
  private readonly cancellation = new AbortController()

  constructor(withChain: WithChain, { languageCode, wantsInterim, send }: LiveOptions) {
    const start = Promise.withResolvers<void>()
    this.finished = withChain(this.cancellation.signal, async (chain, signal) => {
      const listening = chain.listen(this.readBlocks(), languageCode, {
        signal,
        send: (words, isFinal) => send(asLiveResults(words, isFinal)),
        patience: wantsInterim
          ? {
              forBetterWords: this.waitAfterStop(MILLISECONDS_FOR_BETTER_WORDS),
              forWords: this.waitAfterStop(MILLISECONDS_FOR_WORDS),
            }
          : undefined,
      })
      start.resolve()
      await listening
    })
      .catch(error => {
        if (!this.cancellation.signal.aborted) throw error
      })
      .finally(() => this.sound.destroy())
    this.started = Promise.race([start.promise, this.finished])
    // Not every protocol tells of the start.
    this.started.catch(() => {})
  }

  get hasEnded(): boolean {
    return this.sound.writableEnded
  }

  write(bytes: Uint8Array): void {
    if (this.sound.writable) this.sound.write(bytes)
  }

  end(): void {
    this.sound.end()
    this.stop.resolve()
  }

  abandon(): void {
    this.cancellation.abort()
    this.sound.destroy()
  }

  private async waitAfterStop(milliseconds: number) {
    await this.stop.promise
    await setTimeout(milliseconds, undefined, { ref: false })
  }

  private async *readBlocks() {
    const joiner = new SampleJoiner()
    for await (const bytes of this.sound) yield joiner.take(bytes)
  }
}
