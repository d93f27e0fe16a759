import { expect, test } from 'vitest'
import { groupShortcuts } from '../../services/help/shortcuts'
import { listShortcuts } from './listShortcuts'

test('every command that has keys is in the help, in words', () => {
  const shortcuts = listShortcuts()
  const rows = groupShortcuts(shortcuts).flatMap(section => section.rows ?? [])
  expect(rows).toHaveLength(shortcuts.length)
  expect(rows).toContainEqual(['Play or pause', 'Space'])
  expect(rows).toContainEqual(['Delete Selection', 'Del, Backspace'])
  expect(rows.filter(([what]) => !/^[A-Z][a-z/]+( |$)/.test(what))).toEqual([])
})
