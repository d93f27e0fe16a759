import { expect, test } from 'vitest'
import { redactCommandLineLogEntry } from './logging'

const callback = 'zeredazadoziro://authcallback?state=1&code=secret'

test.each([
  [
    ['Processing command line:', ['a', `${callback}&x=2`]],
    ['Processing command line:', ['a', `${callback.replace('secret', '<REDACTED>')}&x=2`]],
  ],
  [
    ['The command line', callback, 'more'],
    ['The command line', callback.replace('secret', '<REDACTED>'), 'more'],
  ],
  [
    ['Other text', callback],
    ['Other text', callback],
  ],
  [['command line alone'], ['command line alone']],
])('logs %o as %o', (message, logged) => {
  expect(redactCommandLineLogEntry(message)).toEqual(logged)
})
