import { getMainThreadShell } from './nodeShim'

let release: (() => void) | undefined

/** Keeps the display awake, in the main process only. One blocker is held at a time. */
export function startPreventingDisplaySleep() {
  stopPreventingDisplaySleep()
  release = getMainThreadShell()?.system.preventDisplaySleep()
}

export function stopPreventingDisplaySleep() {
  release?.()
  release = undefined
}
