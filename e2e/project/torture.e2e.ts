import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'

test('projects survive a few kills while they are edited, saved and backed up', async () => {
  const env = { ...process.env, ROUNDS: '6' }
  const { stdout } = await promisify(execFile)(process.execPath, ['scripts/run.mjs', 'torture', 'projects'], {
    env,
  })
  expect(stdout).toMatch(/killed +6 times/)
})
