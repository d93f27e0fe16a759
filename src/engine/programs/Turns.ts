export interface TurnOptions {
  readonly signal?: AbortSignal
  /** Somebody is watching for it: it goes before all that waits and isn't urgent. */
  readonly isUrgent?: boolean
}

/** Lets only so many pieces of work run at once. The others wait in the order in which they came. */
export class Turns {
  private readonly urgent = new Set<() => void>()
  private readonly ordinary = new Set<() => void>()
  private readonly most: number
  private count: number
  private free: number

  constructor(count: number) {
    this.most = count
    this.count = count
    this.free = count
  }

  /** For work that still runs: its place isn't given to another. False for the last one, which stays. */
  giveUpPlace(): boolean {
    if (this.count === 1) return false
    this.count--
    this.free--
    return true
  }

  /** Takes one back that was given up, if any. */
  regainPlace(): void {
    if (this.count === this.most) return
    this.count++
    this.letNextIn()
  }

  /** The signal ends the wait. Once the work runs, it has to heed the signal itself. */
  async take<Outcome>(work: () => Promise<Outcome>, options: TurnOptions = {}): Promise<Outcome> {
    options.signal?.throwIfAborted()
    if (this.free > 0) this.free--
    else await this.wait(options)
    try {
      options.signal?.throwIfAborted()
      return await work()
    } finally {
      this.letNextIn()
    }
  }

  private letNextIn() {
    this.free++
    const [next] = this.urgent.size ? this.urgent : this.ordinary
    if (!next || this.free <= 0) return
    this.free--
    next()
  }

  private wait({ signal, isUrgent }: TurnOptions): Promise<void> {
    const line = isUrgent ? this.urgent : this.ordinary
    return new Promise((resolve, reject) => {
      const leave = () => {
        line.delete(leave)
        signal?.removeEventListener('abort', leave)
        if (signal?.aborted) reject(signal.reason)
        else resolve()
      }
      line.add(leave)
      signal?.addEventListener('abort', leave)
    })
  }
}
