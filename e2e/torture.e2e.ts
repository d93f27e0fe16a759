import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'

test.each([
  ['projects', 6],
  ['settings', 10],
  ['starts', 1],
  // Says that it was skipped where nobody may mount a disk.
  ['disks', 8],
])('%s survive a few rounds of what can go wrong', async (name, rounds) => {
  const options = { env: { ...process.env, ROUNDS: String(rounds) } }
  const { stdout } = await promisify(execFile)(
    process.execPath,
    ['scripts/run.mjs', 'torture', name],
    options,
  )
  expect(stdout).toMatch(new RegExp(`${rounds} times|skipped`))
})
