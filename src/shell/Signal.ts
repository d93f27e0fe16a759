import type { Preventable, Unsubscribe } from './Shell'

/** Something that happens, and those who want to know. */
export class Signal<Args extends unknown[] = []> {
  private readonly listeners = new Set<(...args: Args) => void>()

  readonly on = (listener: (...args: Args) => void): Unsubscribe => {
    // Wrapped, so that a listener added twice is called twice.
    const own = (...args: Args) => listener(...args)
    this.listeners.add(own)
    return () => this.listeners.delete(own)
  }

  get isHeard(): boolean {
    return this.listeners.size > 0
  }

  emit(...args: Args) {
    for (const listener of [...this.listeners]) listener(...args)
  }

  /** Asks all listeners; false when one of them prevented it. */
  static ask(signal: Signal<[Preventable]>): boolean {
    let isAllowed = true
    signal.emit({
      preventDefault() {
        isAllowed = false
      },
    })
    return isAllowed
  }
}
