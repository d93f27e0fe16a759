import type { MouseEvent } from 'react'
import { isMac } from '../../foundation/system/nodeShim'

/** With Ctrl; with Alt on macOS, where Ctrl opens the context menu. */
export const isResetClick = (event: MouseEvent) => (isMac ? event.altKey : event.ctrlKey)

/** Resets a control at such a click. Other clicks pass. */
export const useResetClick = (reset: () => void) => (event: MouseEvent) => {
  if (!isResetClick(event)) return
  event.preventDefault()
  event.stopPropagation()
  reset()
}
