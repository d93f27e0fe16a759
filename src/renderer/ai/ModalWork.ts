import { type CancelToken, RegisteredCancelToken } from '../foundation/tasks/cancellation'
import { UserCanceledError } from '../foundation/tasks/errors'
import { hideProgress, updateProgress } from '../stores/progressRequests'

/**
 * Waits under the progress modal, as for a translation or a video. Each may take minutes, and must not outlive its
 * project. Questions to the user stand outside of them: whoever closes the project waits for these to end.
 */
export class ModalWork {
  private readonly running = new Map<AbortController, Promise<void>>()

  get isBusy(): boolean {
    return this.running.size > 0
  }

  /** Under the progress modal, which may linger when this has completed. */
  async run<Value>(message: string, work: (token: CancelToken) => Promise<Value>): Promise<Value> {
    const stopper = new AbortController()
    const { promise: ended, resolve } = Promise.withResolvers<void>()
    this.running.set(stopper, ended)
    updateProgress({ message, canCancel: true, isVisible: true, value: null, estimatedFinish: null })
    try {
      return await RegisteredCancelToken.with(token => work(AbortSignal.any([token, stopper.signal])))
    } finally {
      void hideProgress()
      this.running.delete(stopper)
      resolve()
    }
  }

  async whenEnded(): Promise<void> {
    await Promise.all(this.running.values())
  }

  cancel(): Promise<void> {
    for (const stopper of this.running.keys()) stopper.abort(UserCanceledError)
    return this.whenEnded()
  }
}
