import { sendCommand } from '../../foundation/commands/commandBus'
import { type CancelToken, RegisteredCancelToken } from '../../foundation/tasks/cancellation'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { hideProgress } from '../../stores/progressRequests'
import { isRecording, setTranscriptionState } from '../../stores/useUiOptionsStore'

/** The one import or transcription that runs. It takes minutes, and must not outlive the project that it is for. */
export class SpeechWork {
  private running: { readonly stopper: AbortController; readonly ended: Promise<void> } | null = null

  get isRunning(): boolean {
    return this.running !== null
  }

  /** A recording counts: it needs the project to itself too. */
  get isBusy(): boolean {
    return this.isRunning || isRecording()
  }

  /** The work shows its own progress, which is hidden behind it. */
  async run<Value>(state: 'importing' | 'reprocessing', work: (token: CancelToken) => Promise<Value>) {
    const stopper = new AbortController()
    const { promise: ended, resolve } = Promise.withResolvers<void>()
    this.running = { stopper, ended }
    setTranscriptionState(state)
    // A covered window's timers would be held back, and the service drops a job that nobody asks about.
    sendCommand('preventBackgroundThrottling', true)
    try {
      return await RegisteredCancelToken.with(token => work(AbortSignal.any([token, stopper.signal])))
    } finally {
      sendCommand('preventBackgroundThrottling', false)
      setTranscriptionState('stopped')
      void hideProgress()
      this.running = null
      resolve()
    }
  }

  /** Completes when the work has removed its temporary files. */
  async whenEnded(): Promise<void> {
    await this.running?.ended
  }

  cancel(): Promise<void> {
    this.running?.stopper.abort(UserCanceledError)
    return this.whenEnded()
  }
}
