import { expect, test } from 'vitest'
import { openTestEditor } from '../../editor/testing/openTestEditor'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { FindSession } from './FindSession'
import { handleFindKey, type KeyPlace } from './findKeys'

async function openFind(text: string) {
  const page = await openTestEditor('the 1 cat 1 %HESITATION 1 saw 1 a 1 Cat 1 and 1 cats 1')
  const session = new FindSession(page.editor)
  session.setMode('replace')
  session.setText(text)
  session.refresh()
  const press = (key: string, place: KeyPlace = 'findBox') =>
    handleFindKey(
      session,
      {
        key: key.split('+').at(-1) ?? '',
        code: '',
        ctrlKey: key.includes('Ctrl+'),
        shiftKey: key.includes('Shift+'),
        metaKey: false,
      },
      place,
    )
  /** The second in which the selection starts. */
  const at = () => page.editor.selectionManager.getSelectedWords()[0]?.start.userTime
  return { page, session, press, at }
}

test('steps through the results and wraps around, both ways', async () => {
  const { press, at } = await openFind('cat')
  const places = [at()]
  for (const key of ['Enter', 'Ctrl+g', 'Enter', 'Shift+Enter', 'Shift+Enter'])
    places.push(press(key) ? at() : -1)
  expect(places).toEqual([1, 5, 7, 1, 7, 5])
})

test('replaces one result and goes on, also when the new text matches again', async () => {
  const { page, session, at } = await openFind('cat')
  session.setReplacement('wild cat')
  session.replaceCurrent()
  expect(page.text).toBe('the wild cat ● saw a Cat and cats')
  expect(at()).toBe(5)
})

test('replaces all in one step, where the words are now', async () => {
  const { page, session } = await openFind('cat')
  session.setFocused(false)
  page.select('the').send('deleteSelection')
  session.setReplacement('dog')
  session.replaceAll()
  expect(page.text).toBe('dog ● saw a dog and dogs')
  session.setMode('none')
  expect(page.send('undo').text).toBe('cat ● saw a Cat and cats')
})

test('Delete takes the result, but not from the replacement field', async () => {
  const { page, session, press } = await openFind('')
  session.setMode('hesitations')
  session.refresh()
  expect(press('Delete', 'replacementField')).toBe(false)
  expect(page.text).toContain('●')
  press('Delete')
  press('Delete')
  expect(page.text).toBe('the cat saw a Cat and cats')
})

test('undo and redo go through the texts that were used', async () => {
  const { session, press } = await openFind('cat')
  press('Enter')
  session.setText('cats')
  press('Enter')
  const texts = ['Ctrl+z', 'Ctrl+z', 'Ctrl+z', 'Ctrl+Shift+Z', 'Ctrl+Shift+Z', 'Ctrl+Shift+Z'].map(
    key => press(key) && session.store.getState().text,
  )
  expect(texts).toEqual(['cat', '', '', 'cat', 'cats', 'cats'])
})

test('a panel that was left open edits nothing during a recording', async () => {
  const { page, session, press } = await openFind('cat')
  const { text } = page
  useUiOptionsStore.setState({ recordingState: 'started' })
  press('Delete')
  session.setReplacement('dog')
  session.replaceCurrent()
  session.replaceAll()
  expect(page.text).toBe(text)
})
