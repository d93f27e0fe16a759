/** Runs operations one after another. An operation must not wait for a later one. */
export class Turns {
  private readonly pending = new Map<string, Promise<unknown>>()
  private lastTurn: Promise<unknown> = Promise.resolve()

  /** Completes after all operations so far, and never fails. It is another promise once a further one was asked for. */
  get last(): Promise<unknown> {
    return this.lastTurn
  }

  /** Whether an operation that can be joined waits or runs. */
  get hasRequests(): boolean {
    return this.pending.size > 0
  }

  take<Value>(operation: () => Promise<Value>): Promise<Value> {
    const turn = this.lastTurn.then(operation)
    this.lastTurn = turn.catch(() => {})
    return turn
  }

  /** For what a double click asks for twice: until the first has ended, the second only shares its outcome. */
  takeOrJoin<Value>(name: string, operation: () => Promise<Value>): Promise<Value> {
    const turn =
      this.pending.get(name) ?? this.take(() => operation().finally(() => this.pending.delete(name)))
    this.pending.set(name, turn)
    return turn as Promise<Value>
  }
}
