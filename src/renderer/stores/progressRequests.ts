import { progressModalDelayMs } from '../foundation/constants'
import { sleep } from '../foundation/tasks/scheduling'
import {
  type ProgressState,
  type ProgressType,
  resetProgressState,
  updateProgressState,
} from './useUiOptionsStore'

const minimumOpenTime = 1000

/** When the newest request of any type came. */
let openTime: number | undefined
const newestShowRequest = new Map<ProgressType, object>()

/** Shows a progress display, or changes what it shows: fields that are left out keep their values. */
export function updateProgress(options: Partial<ProgressState>): void {
  // In the caller's own record, where the caller finds it afterwards.
  options.progressType ??= 'modal'
  openTime = Date.now()
  if (options.isVisible) newestShowRequest.set(options.progressType, options)
  updateProgressState(options)
}

/** Marks the work as failed. The display stays until it is hidden or reset. */
export function failProgress(progressType: ProgressType, errorMessage?: string): void {
  openTime = Date.now()
  updateProgressState({ progressType, didFail: true, ...(errorMessage !== undefined && { errorMessage }) })
}

/** Hides a progress display, no earlier than a second after the newest request. */
export async function hideProgress(progressType: ProgressType = 'modal'): Promise<void> {
  const request = newestShowRequest.get(progressType)
  const remaining = minimumOpenTime - (Date.now() - (openTime ?? 0))
  if (remaining > 0) await sleep(remaining)
  // The next operation may have begun to show its own progress in the meantime.
  if (newestShowRequest.get(progressType) !== request) return
  openTime = undefined
  resetProgressState(progressType)
}

/** For work that holds up the page: no timer could show the modal once it has begun. */
export async function runWithProgress(message: string, work: () => void): Promise<void> {
  updateProgress({ message, canCancel: false, isVisible: true, value: null })
  // The modal has to be drawn first.
  await sleep(10)
  try {
    work()
  } finally {
    await hideProgress()
  }
}

function showProgressLater(message: string): () => void {
  let showedProgress = false
  const timer = setTimeout(() => {
    showedProgress = true
    updateProgress({ message, canCancel: false, isVisible: true, value: null })
  }, progressModalDelayMs)
  return () => {
    clearTimeout(timer)
    if (showedProgress) void hideProgress('modal')
  }
}

/** Runs an operation, with a progress modal if it lasts longer than a second. */
export function runWithDelayedProgress(message: string, operation: () => unknown): void {
  const endProgress = showProgressLater(message)
  try {
    operation()
  } finally {
    endProgress()
  }
}

export async function runWithDelayedProgressAsync<Value>(
  message: string,
  operation: () => PromiseLike<Value>,
): Promise<Value> {
  const endProgress = showProgressLater(message)
  try {
    return await operation()
  } finally {
    endProgress()
  }
}
