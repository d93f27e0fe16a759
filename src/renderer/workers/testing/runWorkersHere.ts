import { vi } from 'vitest'

/** Node has no workers of the page's kind. This runs their modules in the test's own thread, and in turn. */
export function runWorkersHere(): void {
  /** Who waits for an answer, a terminated worker too: its answer still comes. */
  const askers: TestWorker[] = []
  const scope = {
    onmessage: (_event: { data: unknown }) => {},
    postMessage: (data: unknown) => askers.shift()?.onmessage?.({ data }),
  }

  class TestWorker {
    onmessage?: (event: { data: unknown }) => void
    onerror?: (event: { error: unknown }) => void
    private readonly loading: Promise<unknown>

    constructor(module: URL) {
      // Loaded once more, it starts anew and listens to this scope.
      this.loading = import(`${module.href}?${crypto.randomUUID()}`)
    }

    async postMessage(data: unknown): Promise<void> {
      await this.loading
      askers.push(this)
      scope.onmessage({ data })
    }

    terminate(): void {
      this.onmessage = undefined
    }
  }

  vi.stubGlobal('self', scope)
  vi.stubGlobal('Worker', TestWorker)
  vi.stubGlobal('reportError', (error: unknown) => askers.shift()?.onerror?.({ error }))
}
