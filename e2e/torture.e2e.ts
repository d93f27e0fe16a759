import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'

test.each([
  ['projects', 6],
  ['settings', 10],
])('%s survive a few kills while they are written', async (name, rounds) => {
  const options = { env: { ...process.env, ROUNDS: String(rounds) } }
  const { stdout } = await promisify(execFile)(
    process.execPath,
    ['scripts/run.mjs', 'torture', name],
    options,
  )
  expect(stdout).toContain(`${rounds} times`)
})
