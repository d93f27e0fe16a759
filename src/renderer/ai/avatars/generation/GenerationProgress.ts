import type { AvatarHubEvents } from '../../../../protocols/avatars'
import { strings } from '../../../resources/strings'
import { hideProgress, updateProgress } from '../../../stores/progressRequests'

/** `value` is in percent; null for work of unknown length. */
export function showAvatarProgress(value: number | null, estimatedFinish: number | null = null): void {
  const message = strings.generateAvatar.pleaseWaitMessage
  updateProgress({ message, canCancel: true, isVisible: true, value, estimatedFinish })
}

/**
 * The progress bar of one generation. It moves at the steady rate of the service's first estimate, and jumps ahead
 * where the service reports more. All times are milliseconds since the epoch.
 */
export class GenerationProgress {
  private startDate = 0
  private percentPerMillisecond = 0
  private estimatedFinish = 0
  private report: { readonly percent: number; readonly time: number } | undefined
  private state: 'waiting' | 'moving' | 'full' | 'hidden' = 'waiting'
  private animationFrame: number | undefined

  constructor() {
    showAvatarProgress(null)
  }

  /** With an estimate that is over, the bar waits for the next. */
  startProgressTracking(estimatedFinish: number): void {
    if (this.state !== 'waiting') return
    this.startDate = Date.now()
    if (!(estimatedFinish > this.startDate)) return
    this.state = 'moving'
    this.estimatedFinish = estimatedFinish
    this.percentPerMillisecond = 100 / (estimatedFinish - this.startDate)
    this.updateProgressValue()
  }

  onProgressUpdate({ NewEstimatedCompletionDate, Progress }: AvatarHubEvents['ProgressUpdate']): void {
    const estimatedFinish = Date.parse(NewEstimatedCompletionDate)
    if (!(estimatedFinish >= this.startDate)) {
      console.info('Estimated completion time is in the past. Waiting for new estimated completion time...')
    } else if (this.state === 'moving') {
      this.estimatedFinish = estimatedFinish
      this.report = Progress > 0 ? { percent: Progress, time: Date.now() } : undefined
    } else this.startProgressTracking(estimatedFinish)
  }

  fill(): void {
    if (this.stopAs('full')) showAvatarProgress(100)
  }

  /** From now on the modal may be another generation's, and is left alone. */
  hide(): void {
    if (this.stopAs('hidden')) void hideProgress()
  }

  private stopAs(state: 'full' | 'hidden'): boolean {
    if (this.state === 'hidden') return false
    this.state = state
    if (this.animationFrame !== undefined) cancelAnimationFrame(this.animationFrame)
    return true
  }

  private updateProgressValue(): void {
    const { report, percentPerMillisecond: rate } = this
    const now = Date.now()
    const reported = report ? report.percent + rate * (now - report.time) : 0
    const value = Math.min(100, Math.max(reported, rate * (now - this.startDate)))
    showAvatarProgress(value, this.estimatedFinish)
    if (value === 100) this.state = 'full'
    else this.animationFrame = requestAnimationFrame(() => this.updateProgressValue())
  }
}
