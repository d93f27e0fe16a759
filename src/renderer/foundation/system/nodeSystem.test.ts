import { join, win32 } from 'node:path'
import { expect, test } from 'vitest'
import { findFirstMissing } from './nodeSystem'

test.each([
  [join(import.meta.dirname, 'Talks', 'New'), join(import.meta.dirname, 'Talks'), undefined],
  ['Z:\\Talks\\New', 'Z:\\', win32],
])('on the way to %s, %s is missing first', (folder, missing, path) => {
  expect(findFirstMissing(folder, path)).toBe(missing)
})
