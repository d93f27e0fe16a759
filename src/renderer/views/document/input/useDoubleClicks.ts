import { type MouseEvent, useRef } from 'react'
import type { ProjectEditor } from '../../../editor/ProjectEditor'

/** Lets a double click count only where both presses hit the same word: a deletion brings another one under the pointer. */
export function useDoubleClicks({ selectionCommandHandler }: ProjectEditor) {
  const pressed = useRef<string | undefined>(undefined)
  const hasHitAnother = useRef(false)
  return {
    onMouseDownCapture(event: MouseEvent) {
      const word = selectionCommandHandler.getTranscriptItemFromClick(event, false)?.id
      hasHitAnother.current = event.detail > 1 && word !== pressed.current
      pressed.current = word
    },
    onDoubleClickCapture(event: MouseEvent) {
      if (hasHitAnother.current) event.stopPropagation()
    },
  }
}
