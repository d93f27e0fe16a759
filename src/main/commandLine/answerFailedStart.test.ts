import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { answerFailedStart } from './answerFailedStart'

const done = { ok: true, actions: [{ action: 'login', ok: true, result: {} }], complete: false }

test.each([
  ['the client gets the cause', null, true],
  ['the client gets the cause, also when the page has the line', { ...done, actions: [] }, true],
  ['what actions have done stays in the answer', done, false],
])('%s', (_what, before, isTold) => {
  const folder = mkdtempSync(join(tmpdir(), 'start-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  const file = join(folder, 'response.json')
  if (before) writeFileSync(file, JSON.stringify(before))
  const args = ['--login', `--cli-response-file=${file}`]
  answerFailedStart(new Error('No engine'), args)
  const failure = {
    ok: false,
    actions: [{ action: 'connect', ok: false, error: 'No engine' }],
    complete: true,
  }
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(isTold ? failure : before)

  rmSync(folder, { recursive: true })
  answerFailedStart(new Error('No engine'), args)
  expect(existsSync(folder)).toBe(false)
})
