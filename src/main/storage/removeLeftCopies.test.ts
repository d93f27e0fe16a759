import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { removeLeftCopies } from './removeLeftCopies'

test('old copies of sound go, and those that may be in use or are not ours stay', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'verbolo-test-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  for (const name of ['verbolo-import-old', 'verbolo-import-new']) {
    mkdirSync(join(folder, name))
    writeFileSync(join(folder, name, 'talk.wav'), '')
  }
  for (const name of ['totranscribe_old.opus', 'other.wav']) writeFileSync(join(folder, name), '')
  for (const name of ['verbolo-import-old', 'totranscribe_old.opus', 'other.wav'])
    utimesSync(join(folder, name), 1, 1)

  await removeLeftCopies(folder)
  expect(readdirSync(folder).toSorted()).toEqual(['other.wav', 'verbolo-import-new'])
})
