import { type MouseEvent, useEffect, useRef } from 'react'

/**
 * Closes a modal by a press and a release on its backdrop. A press that began in the window, or that scrolled
 * the backdrop, is none.
 */
export function useBackdropPress(onClose: ((event: MouseEvent) => void) | undefined) {
  const stopWatching = useRef<(() => void) | null>(null)

  const forgetPress = () => {
    stopWatching.current?.()
    stopWatching.current = null
  }
  useEffect(() => () => stopWatching.current?.(), [])

  return {
    // An earlier press may have been released where this element never heard of it.
    onMouseDownCapture: forgetPress,
    onMouseDown: ({ currentTarget: backdrop }: MouseEvent) => {
      backdrop.addEventListener('scroll', forgetPress, { once: true })
      stopWatching.current = () => backdrop.removeEventListener('scroll', forgetPress)
    },
    onMouseUp: (event: MouseEvent) => {
      const beganHere = stopWatching.current !== null
      forgetPress()
      if (beganHere) onClose?.(event)
    },
  }
}
