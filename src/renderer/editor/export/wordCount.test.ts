import { expect, onTestFinished, test } from 'vitest'
import { dialogSlot, onCancelInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { getSelectionDirection } from '../../model/transcript/selection/ScriptSelection'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { openTestEditor } from '../testing/openTestEditor'

async function open() {
  onTestFinished(onCancelInputDialog)
  return openTestEditor('Hello 1 , 0.1 _ 1 wide 1 world 1')
}

test('pauses and punctuation are no words', async () => {
  const page = await open()
  page.send('getWordCount')
  expect(dialogSlot.getState().subtitle).toBe('There are 3 words/14 characters in your project.')
  page.select(',', 'wide').send('getSelectionWordCount')
  expect(dialogSlot.getState().subtitle).toBe('There is 1 word/4 characters in your selection.')
})

test.each([
  [[0, 5], [4, 0], 'is 1 word/4 characters'],
  [[4, 2], [0, 3], 'are 3 words/8 characters'],
  [[3, 1], [3, 3], 'is 1 word/2 characters'],
])('in the script, from word and letter %j to %j', async (from, to, count) => {
  const page = await open()
  const [selectionStart, selectionEnd] = [from, to].map(([wordIndex, letterIndex]) => ({
    wordIndex,
    letterIndex,
  }))
  const direction = getSelectionDirection(selectionStart, selectionEnd)
  useUiOptionsStore.setState({
    scriptingMode: true,
    scriptingSelection: { selectionStart, selectionEnd, direction },
  })
  page.send('getSelectionWordCount')
  expect(dialogSlot.getState().subtitle).toBe(`There ${count} in your selection.`)
})
