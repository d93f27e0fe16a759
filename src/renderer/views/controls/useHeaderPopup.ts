import { useRef, useState } from 'react'
import { useOpenLayer } from '../../chrome/controls/useOpenLayer'

/** What a button of the header opens below itself. `control` holds both. Escape and a press outside close it. */
export function useHeaderPopup() {
  const [isOpen, setIsOpen] = useState(false)
  const control = useRef<HTMLDivElement>(null)
  const close = () => setIsOpen(false)
  useOpenLayer(control, close, isOpen)
  return { control, isOpen, toggle: () => setIsOpen(!isOpen), close }
}
