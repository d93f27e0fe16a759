import type { KeyboardEvent } from 'react'

/** Lets Enter work a native control that only knows Space. In a dialog the key belongs to the dialog. */
export function onEnterKey(operation: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key === 'Enter' && !event.repeat && !event.defaultPrevented) operation()
  }
}
