import { progressModalDelayMs } from '../foundation/constants'
import { sleep } from '../foundation/tasks/scheduling'
import {
  addBriefProgress,
  changeExportProgress,
  defaultProgressState,
  type ProgressState,
  type ProgressType,
  removeBriefProgress,
  resetProgressState,
  updateProgressState,
} from './useUiOptionsStore'

const minimumOpenTime = 1000

/** When the newest request of any type came. */
let openTime: number | undefined
const newestShowRequest = new Map<ProgressType, object>()
/** They stay for the rest of their second. */
const endedBriefly = new WeakSet<ProgressState>()
const isOver = (progress: ProgressState) => endedBriefly.has(progress)

const getRemainingOpenTime = (start = 0) => minimumOpenTime - (Date.now() - start)

/** Shows a progress display, or changes what it shows: fields that are left out keep their values. */
export function updateProgress(options: Partial<ProgressState>): void {
  // In the caller's own record, where the caller finds it afterwards.
  options.progressType ??= 'modal'
  openTime = Date.now()
  if (options.isVisible) newestShowRequest.set(options.progressType, options)
  updateProgressState(options)
  if (options.isVisible && options.progressType === 'modal') removeBriefProgress(isOver)
}

/** Marks the work as failed. The display stays until it is hidden or reset. */
export function failProgress(progressType: ProgressType, errorMessage?: string): void {
  openTime = Date.now()
  updateProgressState({ progressType, didFail: true, ...(errorMessage !== undefined && { errorMessage }) })
}

/** Hides a progress display, no earlier than a second after the newest request. */
export async function hideProgress(progressType: ProgressType = 'modal'): Promise<void> {
  const request = newestShowRequest.get(progressType)
  const remaining = getRemainingOpenTime(openTime)
  if (remaining > 0) await sleep(remaining)
  // The next operation may have begun to show its own progress in the meantime.
  if (newestShowRequest.get(progressType) !== request) return
  openTime = undefined
  resetProgressState(progressType)
}

/**
 * Shows something that is soon over on top of what the modal shows of long work, which goes on beneath and comes to
 * light again unless it has ended too. The returned function hides it, no earlier than a second after it was shown,
 * or when other work shows itself.
 */
export function showBriefly(message: string): () => Promise<void> {
  const progress = { ...defaultProgressState, message, isVisible: true }
  const start = Date.now()
  addBriefProgress(progress)
  return async () => {
    endedBriefly.add(progress)
    const remaining = getRemainingOpenTime(start)
    if (remaining > 0) await sleep(remaining)
    removeBriefProgress(shown => shown === progress)
  }
}

/**
 * Shows an export whenever no other work shows its progress: meanwhile files can be imported, and other projects
 * opened. `hide` leaves it for a second, too.
 */
export function showExport(message: string) {
  const start = Date.now()
  let progress: ProgressState = { ...defaultProgressState, message, canCancel: true, isVisible: true }
  changeExportProgress(all => [...all, progress])
  removeBriefProgress(isOver)
  return {
    update(changes: Partial<Pick<ProgressState, 'value' | 'canCancel'>>): void {
      const previous = progress
      progress = { ...previous, ...changes }
      changeExportProgress(all => all.map(shown => (shown === previous ? progress : shown)))
    },
    async hide(): Promise<void> {
      const remaining = getRemainingOpenTime(start)
      if (remaining > 0) await sleep(remaining)
      changeExportProgress(all => all.filter(shown => shown !== progress))
    },
  }
}

/** For work that holds up the page: no timer could show the modal once it has begun. */
export async function runWithProgress(message: string, work: () => void): Promise<void> {
  const endProgress = showBriefly(message)
  // The modal has to be drawn first.
  await sleep(10)
  try {
    work()
  } finally {
    await endProgress()
  }
}

function showProgressLater(message: string): () => void {
  let endProgress: ReturnType<typeof showBriefly> | undefined
  const timer = setTimeout(() => {
    endProgress = showBriefly(message)
  }, progressModalDelayMs)
  return () => {
    clearTimeout(timer)
    void endProgress?.()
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
