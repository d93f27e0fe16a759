import { expect, test } from 'vitest'
import { openTestEditor } from '../testing/openTestEditor'

test('a deleted word comes back by undo, and at its marker', async () => {
  const page = await openTestEditor('so um hello')
  const { start } = page.find('um')
  expect(page.select('um').send('deleteSelection').text).toBe('so hello')
  expect(page.editor.selectionManager.currentSelection).toBeNull()
  expect(page.editor.playback.getPlaybackEditTime()).toBe(start.editTime)
  expect(page.send('undo').text).toBe('so um hello')

  page.send('redo').select('hello').send('undeletePointConfirmed', start.editTime)
  expect(page.send('undeletePointConfirmed', start.editTime).text).toBe('so um hello')
  expect(page.editor.selectionManager.getSelectedWords()).toEqual([page.find('hello')])
})
