import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'

vi.mock('../preamble', () => ({ shell: {} }))
const { removeStaleEngineCheckFolders } = await import('./engineCheck')

test('only own folders of starts that have ended are removed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'verbolo-test-'))
  const ended = 'verbolo-fenra-check-999999999-abc'
  const kept = [
    `verbolo-fenra-check-${process.pid}-abc`,
    'verbolo-fenra-check-0-x',
    'verbolo-fenra-check-012-x',
    'verbolo-fenra-check-999999999',
    'recordings',
  ]
  for (const name of [...kept, ended]) mkdirSync(join(folder, name))
  if (process.getuid) {
    const someoneElse = vi.spyOn(process, 'getuid').mockReturnValue(process.getuid() + 1)
    await removeStaleEngineCheckFolders(folder)
    someoneElse.mockRestore()
    expect(readdirSync(folder)).toContain(ended)
  }
  await removeStaleEngineCheckFolders(folder)
  expect(readdirSync(folder).toSorted()).toEqual(kept.toSorted())
  rmSync(folder, { recursive: true })
})
