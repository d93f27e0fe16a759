import { expect, test } from 'vitest'
import { isSamePath, movedPath, pathFromFolder, resolveMediaPath } from './mediaPaths'

test.each([
  ['/work/Talk', '/work/Talk/Project Data/a.wav', 'Project Data/a.wav'],
  ['/work/Talk/', '/work/Talk/a\\b.wav', 'a\\b.wav'],
  ['C:\\Work', 'C:\\Work\\Project Data\\a.wav', 'Project Data/a.wav'],
  ['\\\\server\\share', '\\\\server\\share\\a.wav', 'a.wav'],
  ['/', '/a.wav', 'a.wav'],
])('in %s, %s is written as %s and found again', (folder, path, written) => {
  expect(pathFromFolder(folder, path)).toBe(written)
  expect(resolveMediaPath(folder, written)).toBe(path)
})

test.each([
  ['/work/Talk', '/work/Talks/a.wav'],
  ['/work/Talk', '/work/Talk/../a.wav'],
  ['', '/work/a.wav'],
  ['C:\\Work', 'D:\\Work\\a.wav'],
])('outside of %s, %s stays as it is', (folder, path) => {
  expect(pathFromFolder(folder, path)).toBe(path)
  expect(resolveMediaPath(folder, path)).toBe(path)
})

test('moves only what lies in the folder', () => {
  expect(movedPath('C:\\Old\\Data\\a.wav', 'c:\\old', 'D:\\New')).toBe('D:\\New\\Data\\a.wav')
  expect(movedPath('/old/data/a.wav', '/old/', '/new')).toBe('/new/data/a.wav')
  expect(movedPath('/older/a.wav', '/old', '/new')).toBeNull()
})

test('compares names as their system does', () => {
  expect(isSamePath('C:\\Work\\A.wav', 'c:/work/a.WAV')).toBe(true)
  expect(isSamePath('/work/A.wav', '/work/a.wav')).toBe(false)
  expect(isSamePath('/work/./x/../a.wav', '/work/a.wav')).toBe(true)
})
