import { expect, onTestFinished, test } from 'vitest'
import { configureLogging, redactCommandLineLogEntry } from './logging'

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

test('the file gets a text with its places filled', () => {
  const { error, warn, info, log, debug } = console
  onTestFinished(() => void Object.assign(console, { error, warn, info, log, debug }))
  const lines: string[] = []
  configureLogging(
    line => lines.push(line),
    String,
    () => {},
  )
  console.warn('Copying %s to %s (%d %%) %s', 'a', 'b', 50)
  console.warn('Done', 5)
  expect(lines.map(line => line.replace(/^\S+ /, ''))).toEqual([
    'warn  Copying a to b (50 %%) %s\n',
    'warn  Done 5\n',
  ])
})
