import { beforeEach, expect, test, vi } from 'vitest'
import { judgeStart } from './judgeStart'

beforeEach(() => {
  vi.stubEnv('verbolo-production-verboloCli', 'true')
})

test.each([
  ['--exprot-file --file-path a.wav', 'Did you mean --export-file?', true],
  ['--save_projct=Talk', 'Did you mean --save-project?', true],
  ['-quit', 'Did you mean --quit?', true],
  ['-h', '--help', true],
  ['--version', '--help', true],
  ['help', '--help', true],
  ['talk.wav', 'not "talk.wav"', false],
])('a start with "%s" says %s', (line, message, isRefused) => {
  expect(judgeStart(['node', 'main.js', ...line.split(' ')])).toEqual({
    message: expect.stringContaining(message),
    isRefused,
  })
})

test.each([
  'Talk.verbolo --exprot-file',
  'zeredazadoziro://navigate --exprot-file',
  '--nvxdev --simulate-update --settings playMode=all --user-data-dir data',
  '--update-failed --interactive --no-sandbox --gpu',
])('a start with "%s" is nobody’s mistake', line => {
  expect(judgeStart(['node', 'main.js', ...line.split(' ')])).toBeUndefined()
})
