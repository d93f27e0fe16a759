import { type KeyboardEvent, useRef, useState } from 'react'
import { useClickOutsideHandler } from '../../chrome/controls/useClickOutsideHandler'

/**
 * What a button of the header opens below itself. `control` holds both, the button first, and gives its keys to
 * `closeOnEscape`. A press outside closes it too.
 */
export function useHeaderPopup() {
  const [isOpen, setIsOpen] = useState(false)
  const control = useRef<HTMLDivElement>(null)
  const close = () => setIsOpen(false)
  useClickOutsideHandler(control, close, isOpen)

  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !isOpen) return
    event.stopPropagation()
    close()
    control.current?.querySelector('button')?.focus()
  }
  return { control, isOpen, toggle: () => setIsOpen(!isOpen), close, closeOnEscape }
}
