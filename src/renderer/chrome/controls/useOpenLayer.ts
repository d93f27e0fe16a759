import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { type KeyTaker, openLayer, takeUnlessForControl } from '../shortcuts/openLayers'
import { type Press, useClickOutsideHandler } from './useClickOutsideHandler'

/**
 * For all that opens over the document and closes on a press outside or on Escape. Until then it has the keys. The
 * element can hold the button that opened it. The focus returns to where it was, unless a press takes it elsewhere.
 */
export function useOpenLayer(
  element: RefObject<HTMLElement | null>,
  close: (press: Press) => void,
  isOpen = true,
  takeKey: KeyTaker = takeUnlessForControl,
): void {
  const isPressClosing = useRef(false)
  const closeByPress = (press: Press) => {
    isPressClosing.current = true
    close(press)
  }
  useClickOutsideHandler(element, closeByPress, isOpen)

  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    if (takeKey(event)) return true
    if (event.key !== 'Escape' || event.isComposing) return false
    close({ target: null })
    return true
  })
  useLayoutEffect(() => {
    if (!isOpen) return
    isPressClosing.current = false
    const opener = document.activeElement
    const closeLayer = openLayer(event => handleKey(event))
    return () => {
      closeLayer()
      const focused = document.activeElement
      const isLost = focused === document.body || element.current?.contains(focused)
      if (isLost && !isPressClosing.current && opener instanceof HTMLElement)
        opener.focus({ preventScroll: true })
    }
  }, [isOpen, element])
}
