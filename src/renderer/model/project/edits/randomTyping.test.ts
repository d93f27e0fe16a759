import { expect, test } from 'vitest'
import { seededRandom } from '../../../../engine/testing/seededRandom'
import type { ScriptPosition } from '../../transcript/selection/scriptCursor'
import { openSpeechProject } from '../testing/openSpeechProject'
import { collapseWords } from './collapseWords'
import { deleteSelectedWords } from './deleteSelectedWords'
import { insertTextAtPosition } from './insertTextAtPosition'

const texts = ['a', 'b', ',', '?', 'word', ' ', '\n', ' two words', 'end! Then', 'line\nline ', 'x, y']
const withoutBlanks = (text: string) => text.replace(/\s/g, '')

test('random typing gives the text of a plain editor, and never loses recorded sound', () => {
  const random = seededRandom()
  const recorded = 8
  const { project } = openSpeechProject('so 1 , 1 um 1 _ 1 we 1 talk 1 . 1 %HESITATION 1')

  const getText = () => project.transcript.items.map(({ displayText }) => displayText).join('')
  const toOffset = ({ wordIndex, letterIndex }: ScriptPosition) => {
    const before = project.transcript.items.slice(0, wordIndex)
    return before.reduce((length, { displayText }) => length + displayText.length, letterIndex)
  }
  const pickPosition = (): ScriptPosition => {
    const wordIndex = random.below(project.transcript.length)
    const { displayText } = project.transcript.items[wordIndex]
    return { wordIndex, letterIndex: random.below(displayText.length + 1) }
  }
  /** Which seconds of the recording are still in the project. */
  const hearAll = () => {
    const seconds = new Set<number>()
    const samples = project.audioModel.getAudioSamples(0, project.sampleCount)
    for (let i = 0; i < samples.length; i += 500) {
      if (samples[i] > 0) seconds.add(Math.floor(samples[i] * 1000 - 1 + 1e-6))
    }
    return seconds.size
  }

  for (let count = 0; count < 200; count++) {
    const text = getText()
    const [from, to] = [pickPosition(), pickPosition()].sort((a, b) => toOffset(a) - toOffset(b))
    const selection = { selectionStart: from, selectionEnd: to, direction: 'ascending' as const }
    const action = random.pick(['type', 'type', 'delete', 'paste', 'type over'] as const)
    // Only a key is typed over a selection; a longer text is pasted.
    const typed = random.pick(action === 'type over' ? texts.slice(0, 4) : texts)
    const start = toOffset(from)
    const end = action === 'type' ? start : toOffset(to)
    const steps = project.audioModel.undoCount

    let cursor: ScriptPosition
    if (action === 'type') cursor = insertTextAtPosition(project, from, typed)
    else if (start === end) continue
    else if (action === 'type over') cursor = collapseWords(project, selection, typed)
    else {
      const pasted = action === 'paste' ? typed : ''
      cursor = deleteSelectedWords(project, project.selectionManager, selection, undefined, pasted)
    }
    const added = action === 'delete' ? '' : withoutBlanks(typed)
    const what = `${action} "${typed}" from ${start} to ${end} in "${text}"`
    expect(getText().toLowerCase(), what).toBe((text.slice(0, start) + added + text.slice(end)).toLowerCase())
    expect(toOffset(cursor), what).toBe(start + added.length)
    expect(hearAll(), what).toBe(recorded)
    const newSteps = project.audioModel.undoCount - steps
    // A blank can change nothing.
    if (newSteps !== 1) expect([newSteps, getText()], what).toEqual([0, text])
    if (newSteps === 1 && random.below(3) === 0) {
      project.undo()
      expect(getText()).toBe(text)
    }
  }
})
