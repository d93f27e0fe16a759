import type { ScriptPosition } from '../../transcript/selection/scriptCursor'
import { units } from '../../transcript/testing/speech'
import { openSpeechProject } from './openSpeechProject'

/**
 * A recording with a second for each word. "he|llo" is the word with the cursor in it, "he|llo wo|rld" a selection; "/"
 * starts a paragraph, "#" a scene.
 */
export function openScript(script: string) {
  const words: string[] = []
  const positions: ScriptPosition[] = []
  const breaks: [mark: string, wordIndex: number][] = []
  for (const piece of script.split(' ')) {
    if (piece === '/' || piece === '#') {
      breaks.push([piece, words.length])
      continue
    }
    const pieces = piece.split('|')
    pieces.slice(1).forEach((_, index) => {
      positions.push({ wordIndex: words.length, letterIndex: pieces.slice(0, index + 1).join('').length })
    })
    words.push(pieces.join(''))
  }
  const opened = openSpeechProject(words.map(word => `${word} 1`).join(' '))
  const { project } = opened
  const { sectionsModel } = project.transcriptModel
  if (breaks.length > 0) {
    project.update(() => {
      for (const [mark, wordIndex] of breaks) {
        if (mark === '/') sectionsModel.addParagraphAtTime(units(wordIndex))
        else sectionsModel.addSectionAtTime(units(wordIndex), {})
      }
    })
    project.clearUndoStack()
  }
  const showText = () => project.transcript.items.map(({ displayText }) => displayText || '_').join(' ')
  const showWith = ({ wordIndex, letterIndex }: ScriptPosition) => {
    const { items } = project.transcript
    return items
      .map(({ displayText }, i) =>
        i === wordIndex
          ? `${displayText.slice(0, letterIndex)}|${displayText.slice(letterIndex)}`
          : displayText || '_',
      )
      .join(' ')
  }
  const [selectionStart, selectionEnd] = positions
  const selection = { selectionStart, selectionEnd, direction: 'ascending' as const }
  return { ...opened, showText, showWith, cursor: positions[0], selection }
}
