import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import { secondInMilliseconds } from '../../foundation/constants'
import { strings } from '../../resources/strings'
import { hideProgress, updateProgress } from '../../stores/progressRequests'
import type { ProgressState, ProgressType } from '../../stores/progressState'

const DEBUG_PROGRESS_DURATION = 10 * secondInMilliseconds
const stepMs = 100

/** Shows each kind of progress for a while, with no work behind it. One at a time. */
export class ProgressSimulations {
  private end: (() => void) | undefined

  showDeterminate(): void {
    const message = strings.debug.progressDeterminateMessage(DEBUG_PROGRESS_DURATION / secondInMilliseconds)
    this.show({ progressType: 'modal', message, value: 0, canCancel: true })
  }

  showIndeterminate(): void {
    const message = strings.debug.progressIndeterminateMessage
    const estimatedFinish = Date.now() + DEBUG_PROGRESS_DURATION
    this.show({ progressType: 'modal', message, value: null, canCancel: true, estimatedFinish })
  }

  showOfType(progressType: ProgressType, message: string | null): void {
    this.show({ progressType, message, value: 0, canCancel: false })
  }

  stop(): void {
    this.end?.()
    this.end = undefined
  }

  private show(progress: Partial<ProgressState>): void {
    this.stop()
    const { progressType } = progress
    const start = Date.now()
    const stop = () => this.stop()
    const timer = setInterval(() => {
      const value = Math.min(100, (100 * (Date.now() - start)) / DEBUG_PROGRESS_DURATION)
      if (progress.value !== null) updateProgress({ progressType, value })
      if (value === 100) stop()
    }, stepMs)
    if (progress.canCancel) registerHandler('cancel', stop)
    this.end = () => {
      clearInterval(timer)
      unregisterHandler('cancel', stop)
      void hideProgress(progressType)
    }
    updateProgress({ estimatedFinish: null, ...progress, isVisible: true })
  }
}
