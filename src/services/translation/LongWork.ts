import { Expiry } from '../frame/Expiry'

/** Less than the 30 seconds after which the page gives up. */
const patienceInMilliseconds = 25_000
/** Until a client that was told to ask again counts as gone. */
const absenceInMilliseconds = 10_000

interface Work<Outcome> {
  readonly outcome: Promise<Outcome>
  readonly stopper: AbortController
  followerCount: number
  absence?: Expiry
}

/** Work that may take longer than a client waits for one answer. It goes on, and the client asks for it again. */
export class LongWork<Outcome> {
  private readonly running = new Map<string, Work<Outcome>>()

  /**
   * Starts the work, or joins the one with that key. Gives nothing when it isn't done yet. When all who wait for it
   * leave before they are answered, it is stopped.
   */
  async follow(
    key: string,
    start: (signal: AbortSignal) => Promise<Outcome>,
    signal: AbortSignal,
  ): Promise<Outcome | undefined> {
    const work = this.running.get(key) ?? this.begin(key, start)
    const end = () => {
      work.stopper.abort()
      if (this.running.get(key) === work) this.running.delete(key)
    }
    work.absence?.cancel()
    work.followerCount++
    const { promise: left, resolve: leave } = Promise.withResolvers<typeof isPending>()
    const leaving = AbortSignal.any([signal, AbortSignal.timeout(patienceInMilliseconds)])
    leaving.addEventListener('abort', () => leave(isPending))
    let outcome: Outcome | typeof isPending | undefined
    try {
      outcome = await Promise.race([work.outcome, left])
    } finally {
      work.followerCount--
      if (outcome !== isPending || (signal.aborted && work.followerCount === 0)) end()
    }
    signal.throwIfAborted()
    if (outcome !== isPending) return outcome
    if (work.followerCount === 0) work.absence = new Expiry(absenceInMilliseconds, end)
    return undefined
  }

  dispose(): void {
    for (const { stopper } of this.running.values()) stopper.abort()
  }

  private begin(key: string, start: (signal: AbortSignal) => Promise<Outcome>): Work<Outcome> {
    const stopper = new AbortController()
    const work = { outcome: start(stopper.signal), stopper, followerCount: 0 }
    // It may fail while nobody asks. The next one to ask is told.
    work.outcome.catch(() => {})
    this.running.set(key, work)
    return work
  }
}

const isPending = Symbol('pending')
