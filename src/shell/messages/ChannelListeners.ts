/** Who listens to which channel: the part that both ends of the messages share. */
export class ChannelListeners<Listener> {
  private readonly listeners = new Map<string, { listener: Listener; isOnce: boolean }[]>()

  on(channel: string, listener: Listener) {
    this.add(channel, listener, false)
  }

  once(channel: string, listener: Listener) {
    this.add(channel, listener, true)
  }

  removeListener(channel: string, listener: Listener) {
    const listeners = this.listeners.get(channel) ?? []
    const index = listeners.findLastIndex(entry => entry.listener === listener)
    if (index >= 0) this.listeners.set(channel, listeners.toSpliced(index, 1))
  }

  protected callListeners(channel: string, call: (listener: Listener) => void) {
    for (const { listener, isOnce } of this.listeners.get(channel) ?? []) {
      if (isOnce) this.removeListener(channel, listener)
      call(listener)
    }
  }

  /** A new list each time: who is called is settled when a delivery begins. */
  private add(channel: string, listener: Listener, isOnce: boolean) {
    this.listeners.set(channel, [...(this.listeners.get(channel) ?? []), { listener, isOnce }])
  }
}
