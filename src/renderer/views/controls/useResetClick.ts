import type { MouseEvent } from 'react'
import { isMac } from '../../foundation/system/nodeShim'

/** A click with Ctrl resets a control; with Alt on macOS, where Ctrl opens the context menu. Other clicks pass. */
export const useResetClick = (reset: () => void) => (event: MouseEvent) => {
  if (!(isMac ? event.altKey : event.ctrlKey)) return
  event.preventDefault()
  event.stopPropagation()
  reset()
}
