import { expect, test } from 'vitest'
import { listDrives } from './listDrives'

test('all drives are listed, and one that never answers holds up none', async () => {
  const drives = await listDrives(async path => {
    if (path === 'N:\\') await new Promise(() => {})
    if (!['C:\\', 'E:\\', 'Z:\\'].includes(path)) throw new Error('No such drive')
  })
  expect(drives.map(({ name }) => name)).toEqual(['C:', 'E:', 'Z:'])
})
