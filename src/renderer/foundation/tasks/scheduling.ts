/** Completes after that time. */
export const sleep = (milliseconds: number) => new Promise<void>(resolve => setTimeout(resolve, milliseconds))

/** An idle callback runs after this many milliseconds at the latest. */
export const IDLE_CALLBACK_TIMEOUT = 100

const idleCallbacks = new Map<string, number>()
const animationFrameCallbacks = new Map<string, number>()

/** Runs the operation once the page is idle; of several calls with one key before that, only the last runs. */
export function debounceToIdleCallback(key: string, operation: () => void) {
  const pending = idleCallbacks.get(key)
  if (pending !== undefined) cancelIdleCallback(pending)
  const run = () => {
    idleCallbacks.delete(key)
    operation()
  }
  idleCallbacks.set(key, requestIdleCallback(run, { timeout: IDLE_CALLBACK_TIMEOUT }))
}

/** Runs the operation before the next frame; of several calls with one key until then, only the last runs. */
export function debounceToAnimationFrame(key: string, operation: () => void) {
  const pending = animationFrameCallbacks.get(key)
  if (pending !== undefined) cancelAnimationFrame(pending)
  const run = () => {
    animationFrameCallbacks.delete(key)
    operation()
  }
  animationFrameCallbacks.set(key, requestAnimationFrame(run))
}
