import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { DictionaryEditing } from './DictionaryEditing'
import { addPronunciationSourceWord, saveReplacementsToSettings } from './storedPronunciations'

const shim = installNodeTestShim()
afterAll(() => shim.dispose())
const file = join(shim.folder, 'words.json')

const parse = (text: string) =>
  [...text.matchAll(/(\w*)=(\w*)/g)].map(([, source, replacement]) => ({ source, replacement }))
const stored = () =>
  Settings.ttsPronunciationReplacements.map(entry => `${entry.source}=${entry.replacement}`).join(' ')

function open(text: string) {
  saveReplacementsToSettings(parse(text))
  return new DictionaryEditing()
}

test.each<[string, (editing: DictionaryEditing) => void, string, boolean]>([
  ['a=1', editing => editing.handleAddReplacement(), 'a=1', false],
  ['a=1', editing => editing.updateEditedValue(0, 'replacement', ' 2 '), 'a=2', true],
  ['api=1 API=2 b=4 Api=3', () => {}, 'b=4 Api=3', true],
  ['api=1 API=2 Api=3 b=4', editing => editing.makePronunciationPreferred(0), 'api=1 b=4', true],
  ['a=1 A=', () => {}, 'a=1', true],
])('OK on "%s" after %s', (before, edit, after, hasChanged) => {
  const editing = open(before)
  edit(editing)
  expect([editing.confirm(), stored()]).toEqual([hasChanged, after])
})

test('edits reach the setting at once, and Cancel takes them all back', () => {
  const editing = open('a=1 b=2')
  editing.updateEditedValue(1, 'replacement', '3')
  editing.removeReplacement(0)
  expect(stored()).toBe('b=3')
  editing.cancel()
  expect(stored()).toBe('a=1 b=2')
})

test('a word of the transcript is added unless it is there in just that spelling', () => {
  open('Sql=1')
  for (const text of [' Sql ', ' ', 'SQL']) addPronunciationSourceWord(text)
  expect(stored()).toBe('SQL= Sql=1')
})

test.each([
  ['', 'cancelImport', 'a=1'],
  ['a=2', 'cancelImport', 'a=2'],
  ['a=2', 'replaceWithImport', 'a=1'],
  ['a=2', 'mergeWithImport', 'a=1 a=2'],
] as const)('an export is imported into "%s", then %s', async (before, choice, after) => {
  shim.dialogs.answerNext(file)
  await open('a=1').handleExport()
  expect(readFileSync(file, 'utf8')).toMatch(/^\[\n {3}\{\n {6}"source": "a",/)
  const editing = open(before)
  shim.dialogs.answerNext(file)
  await editing.handleImport()
  editing[choice]()
  expect(stored()).toBe(after)
})

test('a file that is no dictionary, or that cannot be written, is told of and changes nothing', async () => {
  const editing = open('a=1')
  writeFileSync(file, '[{"source": "b"}]')
  for (const answer of [file, 'OK', join(file, 'inside.json'), 'OK']) shim.dialogs.answerNext(answer)
  await editing.handleImport()
  expect(shim.dialogs.shown.at(-1)).toMatchObject({ message: 'Invalid pronunciations file format.' })
  await editing.handleExport()
  expect(shim.dialogs.shown.at(-1)).toMatchObject({ message: expect.stringContaining('ENOTDIR') })
  expect([stored(), editing.state.getState().pendingImport]).toEqual(['a=1', null])
})
