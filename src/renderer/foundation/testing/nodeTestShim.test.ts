import { afterEach, expect, test } from 'vitest'
import { getPath } from '../messages/systemRequests'
import { getEnvVar, getNodeShimForCurrentThread, isMainThread, isRendererThread } from '../system/nodeShim'
import { installNodeTestShim } from './nodeTestShim'

const processes = ['page', 'main'] as const
let testShim: ReturnType<typeof installNodeTestShim> | undefined

afterEach(() => testShim?.dispose())

test.each(processes)('shared code reaches the system in the %s process', async process => {
  testShim = installNodeTestShim({ process, environment: { VERBOLO_ENVIRONMENT: 'stage' } })
  expect([isRendererThread(), isMainThread()]).toEqual([process === 'page', process === 'main'])
  expect(getEnvVar('VERBOLO_ENVIRONMENT')).toBe('stage')
  expect((await getPath('documents'))._unsafeUnwrap()).toContain(testShim.folder)
  expect((await getPath('attic')).isErr()).toBe(true)
})

test('outside both processes there is no system', () => {
  expect([isRendererThread(), isMainThread(), getEnvVar('VERBOLO_ENVIRONMENT')]).toEqual([
    false,
    false,
    undefined,
  ])
  expect(getNodeShimForCurrentThread).toThrow('no access to the system')
})

test('a file written in pieces holds them in the order of the calls', async () => {
  testShim = installNodeTestShim()
  const { fs, path } = getNodeShimForCurrentThread()
  const file = path.join(testShim.folder, 'pieces')
  const writer = fs.createWriteStream(file)
  writer.write('a')
  writer.write(new Uint8Array([98]))
  await writer.write('ç')
  await writer.close()
  expect(await fs.promises.readFile(file)).toBe('abç')

  const failing = fs.createWriteStream(path.join(testShim.folder, 'missing', 'file'))
  failing.write('lost')
  await expect(failing.close()).rejects.toMatchObject({ code: 'ENOENT' })
})
