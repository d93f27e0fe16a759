import { expect, test } from 'vitest'
import { parseFileVersion } from './fileVersion'

test.each([
  ['27.0.2.1234', { major: 27, minor: 0, patch: 2 }],
  ['7.1', null],
  ['7.1.beta', null],
  [undefined, null],
])('the version %s', (text, version) => {
  expect(parseFileVersion(text)).toEqual(version)
})
