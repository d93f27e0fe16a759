import { type MouseEvent, useRef } from 'react'
import type { ProjectEditor } from '../../../editor/ProjectEditor'

/** A double click counts only where both presses hit the same word: a deletion brings the next one under the pointer. */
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
