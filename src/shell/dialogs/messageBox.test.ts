import { expect, test } from 'vitest'
import { describeMessageBox } from './messageBox'

const found = 'The editor has found a newer version of the project "Talk".'

test.each([
  [{ title: 'Talk', message: 'Save?', detail: 'It has changed.' }, 'Talk', 'Save?', 'It has changed.'],
  [{ message: 'Save?' }, 'Editor', 'Save?', ''],
  [{ title: found, message: 'Open it?' }, 'Editor', found, 'Open it?'],
  [{ title: found, message: 'Open it?', detail: 'Of today.' }, 'Editor', found, 'Open it?\n\nOf today.'],
])('%o is shown whole', (options, title, message, detail) => {
  expect(describeMessageBox(options, 'Editor')).toMatchObject({ title, facts: { message, detail } })
})
