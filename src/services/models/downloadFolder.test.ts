import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { describeDownloadFailure } from './Download'
import { clearUnfinishedDownloads, downloadFolder } from './downloadFolder'
import { getModelCache } from './installedModels'

const cache = mkdtempSync(join(tmpdir(), 'download-folder-'))
vi.stubEnv('XDG_CACHE_HOME', cache)
const folder = join(getModelCache(), 'toys', 'speaker')
afterAll(() => rmSync(cache, { recursive: true }))
beforeEach(() => rmSync(getModelCache(), { recursive: true, force: true }))

const fetchToy = (weights: string, isFilled = Promise.resolve(), target = folder) =>
  downloadFolder(
    target,
    () => {},
    async (_, unfinished) => {
      mkdirSync(join(unfinished, 'onnx'), { recursive: true })
      writeFileSync(join(unfinished, 'onnx', 'weights'), weights)
      await isFilled
    },
  )
const readWeights = () => readFileSync(join(folder, 'onnx', 'weights'), 'utf8')
const listUnfinished = () => readdirSync(join(dirname(folder), 'unfinished'))

test('of two downloads of the same model, the first to end is kept', async () => {
  const isFilled = Promise.withResolvers<void>()
  const slow = fetchToy('slow', isFilled.promise)
  await fetchToy('fast')
  isFilled.resolve()
  await slow
  expect(readWeights()).toBe('fast')
  expect(listUnfinished()).toEqual([])
})

test('a damaged model is replaced, but not by a download that fails', async () => {
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'config'), '')
  await expect(fetchToy('new', Promise.reject(new Error('it stays silent')))).rejects.toThrow('silent')
  expect(readdirSync(folder)).toEqual(['config'])
  await fetchToy('new')
  expect(readdirSync(folder)).toEqual(['onnx'])
})

test('what downloads that were cut off have left behind is removed', async () => {
  const isFilled = Promise.withResolvers<void>()
  const running = fetchToy('running', isFilled.promise)
  const [own] = listUnfinished()
  const leftBehind = [join('unfinished', '999999999-a'), 'speaker.partial', join('toys', 'speaker.partial')]
  for (const path of leftBehind) mkdirSync(join(getModelCache(), path, 'onnx'), { recursive: true })
  clearUnfinishedDownloads()
  expect(leftBehind.filter(path => existsSync(join(getModelCache(), path)))).toEqual([])
  expect(listUnfinished()).toEqual([own])
  isFilled.resolve()
  await running
})

test.runIf(existsSync('/dev/shm'))('models may lie on another disk, behind a link', async () => {
  const disk = mkdtempSync('/dev/shm/download-folder-')
  onTestFinished(() => rmSync(disk, { recursive: true }))
  mkdirSync(getModelCache(), { recursive: true })
  symlinkSync(disk, dirname(folder))
  await fetchToy('new')
  expect(readWeights()).toBe('new')
  mkdirSync(join(disk, 'unfinished', '999999999-a'))
  clearUnfinishedDownloads()
  expect(listUnfinished()).toEqual([])
})

test.runIf(existsSync('/proc'))('a place that nobody can write is called that', async () => {
  const fetching = fetchToy('new', undefined, '/proc/models/speaker')
  expect(await fetching.catch(describeDownloadFailure)).toBe("the folder /proc/models can't be written")
})
