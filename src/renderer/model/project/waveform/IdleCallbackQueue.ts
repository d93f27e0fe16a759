interface QueuedCall {
  run: () => unknown
  /** Of the call's result, or of undefined once it is cleared. */
  promise: Promise<unknown>
  resolve: (result: unknown) => void
  reject: (error: unknown) => void
}

/** Runs calls while the page is idle, and on a busy page still one every `timeout` milliseconds. */
export class IdleCallbackQueue {
  private readonly timeout: number
  private readonly calls = new Map<string, QueuedCall>()
  private idleCallbackId: number | null = null

  constructor(timeout = 20) {
    this.timeout = timeout
  }

  /** While a call of that id waits, the new one is ignored and both get its result. Undefined when it is cleared. */
  queueCall<Result>(id: string, run: () => Result): Promise<Awaited<Result> | undefined> {
    let call = this.calls.get(id)
    if (!call) {
      call = { run, ...Promise.withResolvers<unknown>() }
      this.calls.set(id, call)
      this.requestCallback()
    }
    return call.promise as Promise<Awaited<Result> | undefined>
  }

  /** Whether such a call was still waiting. */
  clearCall(id: string): boolean {
    this.calls.get(id)?.resolve(undefined)
    return this.calls.delete(id)
  }

  /** Clears all that wait. */
  dispose(): void {
    for (const id of this.calls.keys()) this.clearCall(id)
    if (this.idleCallbackId !== null) cancelIdleCallback(this.idleCallbackId)
    this.idleCallbackId = null
  }

  private requestCallback(): void {
    this.idleCallbackId ??= requestIdleCallback(deadline => this.runCalls(deadline), {
      timeout: this.timeout,
    })
  }

  private runCalls(deadline: IdleDeadline): void {
    this.idleCallbackId = null
    let mayRun = deadline.didTimeout
    for (const [id, { run, resolve, reject }] of this.calls) {
      if (!mayRun && deadline.timeRemaining() <= 0) break
      mayRun = false
      this.calls.delete(id)
      try {
        resolve(run())
      } catch (error) {
        reject(error)
      }
    }
    if (this.calls.size > 0) this.requestCallback()
  }
}
