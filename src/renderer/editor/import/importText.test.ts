import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { measureFixedWidthLetters } from '../../model/transcript/testing/fixedWidthLetters'
import { openTestScript } from '../testing/openTestScript'

measureFixedWidthLetters()

test.each([
  ['recorded words', ['one 1 two 1'], '', 'one two # +Notes +here'],
  ['a recording without words', ['%NOT_TRANSCRIBED 1'], '', '[...] # +Notes +here'],
  ['words that were typed to recorded ones', ['one 1'], '{ArrowRight*3} too', 'one too # +Notes +here'],
  ['a script', [], 'My script', '+My +script +Notes +here'],
])('text that is imported behind %s waits to be spoken', async (_, scenes, typed, text) => {
  const script = await openTestScript(...scenes)
  const { page, editor } = script.type(typed)
  mkdirSync(page.projects, { recursive: true })
  const file = join(page.projects, 'notes.txt')
  writeFileSync(file, 'Notes here\n')
  expect(await editor.importing.importFile(file, null, 'test')).toBe(true)
  await editor.script.toggleScriptingMode()
  expect(script.text).toBe(text)
})
