const USUAL_LIMIT = 500

/**
 * Undo and redo over immutable states: every step is just the state before it. Between `beginSpan` and `endSpan` all
 * changes become one step. Once such a span has changed something, nothing can be undone until it ends: a recording
 * or a translation that is still running counts on what it did so far.
 */
export class History<State> {
  private state: State
  private past: State[] = []
  private future: State[] = []
  private limit = USUAL_LIMIT
  private spanIsOpen = false
  /** What was there before the first change of the open span. */
  private beforeSpan: { readonly state: State; readonly future: State[] } | null = null

  constructor(state: State) {
    this.state = state
  }

  get current(): State {
    return this.state
  }

  get undoCount(): number {
    return this.beforeSpan ? 0 : this.past.length
  }

  get redoCount(): number {
    return this.future.length
  }

  change(state: State): void {
    if (state === this.state) return
    if (!this.spanIsOpen) this.record(this.state)
    else this.beforeSpan ??= { state: this.state, future: this.future }
    this.future = []
    this.state = state
  }

  undo(): void {
    if (this.undoCount === 0) return
    this.future.push(this.state)
    this.state = this.past.pop()!
  }

  redo(): void {
    if (this.future.length === 0) return
    this.record(this.state)
    this.state = this.future.pop()!
  }

  beginSpan(): void {
    this.spanIsOpen = true
  }

  /** As though the open span had changed nothing yet: what could be redone before it can be again. */
  revertSpan(): void {
    if (!this.beforeSpan) return
    this.state = this.beforeSpan.state
    this.future = this.beforeSpan.future
    this.beforeSpan = null
  }

  /** Whether the span recorded a step. */
  endSpan(): boolean {
    const before = this.beforeSpan
    this.spanIsOpen = false
    this.beforeSpan = null
    if (before) this.record(before.state)
    return before !== null
  }

  combineLastSteps(): void {
    if (this.past.length > 1) this.past.pop()
  }

  setLimit(limit: number): void {
    this.limit = limit
    this.past = limit > 0 ? this.past.slice(-limit) : []
    if (limit > 0) return
    this.future = []
    this.beforeSpan = null
  }

  /** Changes what undo must never bring back: in the current state and in all others. */
  rewrite(change: (state: State) => State): void {
    this.state = change(this.state)
    this.past = this.past.map(change)
    this.future = this.future.map(change)
    const before = this.beforeSpan
    if (before) this.beforeSpan = { state: change(before.state), future: before.future.map(change) }
  }

  forEachState(visit: (state: State) => void): void {
    visit(this.state)
    this.past.forEach(visit)
    this.future.forEach(visit)
    if (this.beforeSpan) visit(this.beforeSpan.state)
    this.beforeSpan?.future.forEach(visit)
  }

  private record(state: State): void {
    this.past.push(state)
    if (this.past.length > this.limit) this.past.shift()
  }
}
