import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { getNodeShimForCurrentThread } from '../../renderer/foundation/system/nodeShim'
import { installNodeTestShim } from '../../renderer/foundation/testing/nodeTestShim'
import { runFileOperation } from './filesOfPage'

beforeEach(() => {
  const shim = installNodeTestShim()
  onTestFinished(() => shim.dispose())
})

test('whether a path is a link can be told while the drive behind it is silent', async () => {
  const { promises } = getNodeShimForCurrentThread().fs
  const returned = Promise.withResolvers<never>()
  vi.spyOn(promises, 'stat').mockReturnValue(returned.promise)
  const following = runFileOperation('stat', ['/talk/Backup']).catch(() => 'given up')
  vi.spyOn(promises, 'lstat').mockResolvedValue('a link' as never)
  expect(await runFileOperation('lstat', ['/talk/Backup'])).toBe('a link')
  returned.reject(new Error())
  expect(await following).toBe('given up')
})

test('a silent drive is asked for one new folder only, so that others still get their files', async () => {
  const { promises } = getNodeShimForCurrentThread().fs
  const returned = Promise.withResolvers<undefined>()
  const makeFolder = vi.spyOn(promises, 'mkdir').mockReturnValue(returned.promise)
  const made = [1, 2].map(() => runFileOperation('mkdir', ['/talk/Verbolo', { recursive: true }]))
  await runFileOperation('access', ['/'])
  expect(makeFolder).toHaveBeenCalledTimes(1)
  returned.resolve(undefined)
  await Promise.all(made)
  expect(makeFolder).toHaveBeenCalledTimes(2)
})
