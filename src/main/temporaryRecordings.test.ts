import { mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Settings } from '../renderer/foundation/settings/Settings'
import { installNodeTestShim } from '../renderer/foundation/testing/nodeTestShim'
import { type CleanupPolicy, cleanupTemporaryRecordings } from './temporaryRecordings'

let shim: ReturnType<typeof installNodeTestShim>
beforeEach(() => {
  shim = installNodeTestShim({ process: 'main' })
})
afterEach(() => shim.dispose())

const clean = (policy: CleanupPolicy) => {
  Settings.cleanupOldTemporaryRecordings = policy
  return cleanupTemporaryRecordings(policy)
}

test.each([
  ['never', ['folder', 'new.wav', 'old.wav']],
  ['sevendays', ['folder', 'new.wav']],
  ['immediately', ['folder']],
] as const)('the policy "%s" keeps %j', async (policy, kept) => {
  const folder = join(shim.folder, 'documents', 'Verbolo', 'Temporary Recordings')
  mkdirSync(join(folder, 'folder'), { recursive: true })
  const day = 24 * 60 * 60
  const now = Date.now() / 1000
  for (const [name, age] of [
    ['new.wav', 6 * day],
    ['old.wav', 8 * day],
  ] as const) {
    writeFileSync(join(folder, name), '')
    utimesSync(join(folder, name), now, now - age)
  }
  await clean(policy)
  expect(readdirSync(folder).toSorted()).toEqual(kept)
})

test('without any recordings there is nothing to do, and nothing fails', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  await clean('immediately')
  expect(error).toHaveBeenCalledWith('Unable to get file list, skipping cleanup.', expect.anything())
  error.mockRestore()
})
