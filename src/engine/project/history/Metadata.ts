import type { History } from './History'
import type { ProjectState } from './ProjectState'

/** Texts by key that the application keeps with a project. Undo leaves them alone unless they were set with it. */
export class Metadata {
  private readonly history: History<ProjectState>

  constructor(history: History<ProjectState>) {
    this.history = history
  }

  get(key: string): string {
    return this.history.current.metadata.get(key) ?? ''
  }

  keys(): string[] {
    return [...this.history.current.metadata.keys()]
  }

  set(key: string, value: string): void {
    this.rewrite(metadata => metadata.set(key, value))
  }

  setWithUndo(key: string, value: string): void {
    const { current } = this.history
    if (current.metadata.get(key) === value) return
    this.history.change({ ...current, metadata: new Map(current.metadata).set(key, value) })
  }

  remove(key: string): void {
    this.rewrite(metadata => metadata.delete(key))
  }

  private rewrite(change: (metadata: Map<string, string>) => void): void {
    // Most steps share one map, and go on doing so.
    const rewritten = new Map<ProjectState['metadata'], Map<string, string>>()
    this.history.rewrite(state => {
      const metadata = rewritten.get(state.metadata) ?? new Map(state.metadata)
      if (!rewritten.has(state.metadata)) change(metadata)
      rewritten.set(state.metadata, metadata)
      return { ...state, metadata }
    })
  }
}
