import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { describeDownloadFailure } from './Download'
import { clearUnfinishedDownloads, downloadFolder } from './downloadFolder'
import { getModelCache } from './installedModels'

const cache = mkdtempSync(join(tmpdir(), 'download-folder-'))
vi.stubEnv('XDG_CACHE_HOME', cache)
const folder = join(getModelCache(), 'toys', 'speaker')
afterAll(() => rmSync(cache, { recursive: true }))
beforeEach(() => rmSync(getModelCache(), { recursive: true, force: true }))

const fetchToy = (weights: string, isFilled = Promise.resolve()) =>
  downloadFolder(
    folder,
    () => {},
    async (_, unfinished) => {
      mkdirSync(join(unfinished, 'onnx'), { recursive: true })
      writeFileSync(join(unfinished, 'onnx', 'weights'), weights)
      await isFilled
    },
  )
const readWeights = () => readFileSync(join(folder, 'onnx', 'weights'), 'utf8')
const listUnfinished = () => readdirSync(join(getModelCache(), 'unfinished'))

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

test.runIf(existsSync('/proc'))('a place that nobody can write is called that', async () => {
  vi.stubEnv('XDG_CACHE_HOME', '/proc')
  expect(await fetchToy('new').catch(describeDownloadFailure)).toBe(
    "the folder /proc/verbolo/models can't be written",
  )
  vi.stubEnv('XDG_CACHE_HOME', cache)
})
