import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../testing/nodeTestShim'
import {
  changeExtension,
  copyOrMoveFile,
  existsAndHasAccess,
  fromBackwardCompatibleFilepath,
  getChildDirectories,
  getChildFiles,
  getExtension,
  getFileLinkInfo,
  getFileNameWithoutExtension,
  getSize,
  isDirectory,
  isEmpty,
  join,
  lastModified,
  makeDirectory,
  readFile,
  readFileSafe,
  removeDirectory,
  toBackwardCompatibleFilepath,
  touch,
  unlinkFilesAndRemoveDirectory,
  unlinkIfExists,
  writeFile,
} from './files'
import { getNodeShimForCurrentThread } from './nodeShim'

let folder: string
let testShim: ReturnType<typeof installNodeTestShim>

beforeEach(() => {
  testShim = installNodeTestShim()
  folder = join(testShim.folder, 'files')
  return makeDirectory(folder)
})

afterEach(() => {
  vi.restoreAllMocks()
  testShim.dispose()
})

const fail = (code: string) => Object.assign(new Error(code), { code })

test('a missing path is an ordinary answer', async () => {
  const missing = join(folder, 'missing')
  expect(await existsAndHasAccess(missing)).toBe(false)
  expect(await isDirectory(missing)).toBe(false)
  expect([await getSize(missing), await lastModified(missing)]).toEqual([0, 0])
  expect(await getFileLinkInfo(missing)).toBeUndefined()
  await unlinkIfExists(missing)
  await removeDirectory(missing)
  await removeDirectory(missing, true)
  await expect(isEmpty(missing)).rejects.toMatchObject({ code: 'ENOENT' })
  expect((await readFileSafe(missing))._unsafeUnwrapErr()).toMatchObject({ code: 'ENOENT' })
})

test('only the last extension picks the files of a folder', async () => {
  for (const name of ['Talk.verbolo', 'Talk.verbolo.bak', 'Talk.bc.json']) await touch(join(folder, name))
  await makeDirectory(join(folder, 'Folder.verbolo', 'inner'))
  expect((await getChildFiles(folder, 'verbolo'))._unsafeUnwrap()).toEqual([join(folder, 'Talk.verbolo')])
  expect((await getChildFiles(folder, 'bc.json'))._unsafeUnwrap()).toEqual([])
  expect((await getChildFiles(folder))._unsafeUnwrap()).toHaveLength(3)
  expect((await getChildDirectories(folder))._unsafeUnwrap()).toEqual([join(folder, 'Folder.verbolo')])
})

test('touching a file keeps its content', async () => {
  const file = join(folder, 'file')
  await writeFile(file, 'words')
  await getNodeShimForCurrentThread().fs.promises.utimes(file, 1, 1)
  await touch(file)
  expect(await readFile(file)).toBe('words')
  expect(await lastModified(file)).toBeGreaterThan(Date.now() - 10_000)
})

test('a locked file is tried three times, then reported once', async () => {
  vi.useFakeTimers()
  const unlink = vi
    .spyOn(getNodeShimForCurrentThread().fs.promises, 'unlink')
    .mockRejectedValue(fail('EBUSY'))
  const error = vi.spyOn(console, 'error').mockReturnValue()
  const removing = unlinkIfExists(join(folder, 'locked'))
  await vi.advanceTimersByTimeAsync(1999)
  expect([unlink.mock.calls.length, error.mock.calls.length]).toEqual([2, 0])
  await vi.advanceTimersByTimeAsync(1)
  await removing
  expect([unlink.mock.calls.length, error.mock.calls.length]).toEqual([3, 1])
  vi.useRealTimers()
})

test('a folder that is not empty goes only by force', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue()
  const [kept, listed] = [join(folder, 'kept'), join(folder, 'listed')]
  await writeFile(kept, '')
  await writeFile(listed, '')
  await expect(removeDirectory(folder)).rejects.toThrow()
  await removeDirectory(folder, false, true)
  expect(error).toHaveBeenCalledTimes(1)
  await unlinkFilesAndRemoveDirectory(folder, listed)
  expect((await getChildFiles(folder))._unsafeUnwrap()).toEqual([kept])
  await unlinkFilesAndRemoveDirectory(folder, kept)
  expect(await isDirectory(folder)).toBe(false)
})

test.each(['EXDEV', 'EBUSY'])('a move that fails with %s becomes a copy', async code => {
  const [source, target] = [join(folder, 'source'), join(folder, 'target')]
  await writeFile(source, 'new')
  await writeFile(target, 'old')
  vi.spyOn(console, 'info').mockReturnValue()
  vi.spyOn(getNodeShimForCurrentThread().fs.promises, 'rename').mockRejectedValue(fail(code))
  await copyOrMoveFile('move', source, target)
  expect([await readFile(source), await readFile(target)]).toEqual(['new', 'new'])
})

test('a project and the file beside it name each other', () => {
  const project = join('Work', 'Talk.verbolo')
  const sidecar = join('Work', 'Project Data', 'Talk.bc.json')
  expect(toBackwardCompatibleFilepath(project)).toBe(sidecar)
  expect(fromBackwardCompatibleFilepath(sidecar)).toBe(project)
  expect(changeExtension(project, 'srt')).toBe(join('Work', 'Talk.srt'))
  expect([getExtension('Song.final.mp3'), getExtension('Song')]).toEqual(['mp3', ''])
  expect(getFileNameWithoutExtension('Song.final.mp3')).toBe('Song.final')
})
