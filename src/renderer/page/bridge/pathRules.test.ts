import nodePath from 'node:path'
import { describe, expect, test } from 'vitest'
import { createPathRules } from './pathRules'

const paths = [
  '',
  '.',
  '..',
  'a',
  'a/b',
  'a/b/',
  './a',
  '../a',
  '../../a/b',
  'a/../b',
  'a/../..',
  'talk.verbolo',
  'a.b/c',
  '.env',
  'x.tar.gz',
  'name.',
  '/',
  '/a',
  '/a/b.wav',
  '/a/b/',
  '/a/./b/../c',
  '/a/b/..',
  'a b/ü.mp3',
]
const windowsPaths = [
  'C:\\',
  'C:\\a',
  'C:\\a\\b.wav',
  'C:\\a\\b\\',
  'C:/a/b',
  'c:\\A\\c',
  'D:\\x\\..\\y',
  '\\a\\b',
  '\\\\server\\share\\a\\b.verbolo',
  'C:\\a\\..\\..',
]

describe.each([
  ['posix', nodePath.posix, createPathRules(false, process.cwd()), paths],
  [
    'Windows',
    nodePath.win32,
    createPathRules(true, nodePath.win32.resolve('.')),
    [...paths, ...windowsPaths],
  ],
] as const)('%s paths are treated as the system treats them', (system, expected, rules, samples) => {
  test.each(['basename', 'dirname', 'extname', 'isAbsolute', 'normalize', 'parse', 'resolve'] as const)(
    '%s',
    name => {
      for (const path of samples) expect([path, rules[name](path)]).toEqual([path, expected[name](path)])
    },
  )

  test.each(['join', 'relative', 'resolve'] as const)('%s of two', name => {
    for (const first of samples) {
      for (const second of samples) {
        if (name === 'join' && rules.isAbsolute(second)) continue
        // Without a drive, what is relative depends on the folder that the test runs in.
        if (name === 'relative' && system === 'Windows' && !/^c:.*c:/i.test(first + second)) continue
        expect([first, second, rules[name](first, second)]).toEqual([
          first,
          second,
          expected[name](first, second),
        ])
      }
    }
  })

  test('a known ending is cut off a name', () => {
    expect(rules.basename('/a/talk.verbolo', '.verbolo')).toBe('talk')
    expect(rules.basename('/a/.verbolo', '.verbolo')).toBe('.verbolo')
  })
})
