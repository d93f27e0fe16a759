import { useEffect } from 'react'
import type { ProjectEditor } from '../../editor/ProjectEditor'
import { registerHandlers, unregisterHandlers } from '../../foundation/commands/commandBus'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { accessibilityStrings } from '../../resources/accessibility'
import { announce } from '../../stylekit/announce'

/** Milliseconds. While an arrow key is held down, the words in between stay unsaid. */
const restTime = 150

/** Lets screen readers say the word that an arrow key has selected, or that it has moved the selection's end to. */
export function useSpokenSelection({ selectionManager }: ProjectEditor): void {
  useEffect(() => {
    let resting: ReturnType<typeof setTimeout> | undefined
    const sayWord = () => {
      const words = selectionManager.getSelectedWords()
      const word = selectionManager.selectionDirection === 'descending' ? words[0] : words.at(-1)
      if (word) announce(describe(word))
    }
    const onArrow = () => {
      clearTimeout(resting)
      resting = setTimeout(sayWord, restTime)
    }
    const handlers = registerHandlers({
      selectionMoveNextWord: onArrow,
      selectionMovePreviousWord: onArrow,
      selectionMoveUp: onArrow,
      selectionMoveDown: onArrow,
      nudgeSelectionRight: onArrow,
      nudgeSelectionLeft: onArrow,
      nudgeSelectionUp: onArrow,
      nudgeSelectionDown: onArrow,
    })
    return () => {
      unregisterHandlers(handlers)
      clearTimeout(resting)
    }
  }, [selectionManager])
}

function describe(word: TranscriptItem): string {
  const { pause, notTranscribed } = accessibilityStrings.document
  if (word.isGap) return pause
  return word.isTranscribed ? word.displayText : notTranscribed
}
