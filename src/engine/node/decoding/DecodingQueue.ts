import { availableParallelism } from 'node:os'

/** Lets only a few decoders run at once: a project of generated speech brings hundreds of files. */
export class DecodingQueue {
  private running = 0
  private readonly waiting = new Map<object, () => void>()

  /** `owner` is what the decoding can be hurried by. */
  async run(owner: object, decode: () => Promise<void>): Promise<void> {
    if (this.running >= availableParallelism()) {
      await new Promise<void>(resolve => this.waiting.set(owner, resolve))
    }
    this.running++
    try {
      await decode()
    } finally {
      this.running--
      const [next] = this.waiting.keys()
      if (next && this.running < availableParallelism()) this.hurry(next)
    }
  }

  /** Begins at once, whatever else runs: somebody wants to hear or see it. */
  hurry(owner: object): void {
    this.waiting.get(owner)?.()
    this.waiting.delete(owner)
  }
}
