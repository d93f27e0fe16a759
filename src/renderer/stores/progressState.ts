/** Each kind of progress display has its own state. */
export const progressTypes = ['kelvistaSync', 'modal', 'inputDialog'] as const
export type ProgressType = (typeof progressTypes)[number]

export interface ProgressState {
  isVisible: boolean
  canCancel: boolean
  /** Percent; null while nobody knows. */
  value: number | null
  /** Milliseconds since 1970 */
  estimatedFinish: number | null
  message: string | null
  progressType: ProgressType
  didFail: boolean
  errorMessage?: string
}

export const defaultProgressState: ProgressState = {
  isVisible: false,
  canCancel: false,
  value: null,
  estimatedFinish: null,
  message: null,
  progressType: 'modal',
  didFail: false,
}
