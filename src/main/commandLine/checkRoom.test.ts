import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { mountSmallDisk } from '../../renderer/model/project/files/testing/mountSmallDisk'
import { checkRoom } from './checkRoom'

test('a folder that takes no files is named with the cause, also while it is missing', context => {
  const parent = mkdtempSync(join(tmpdir(), 'room-'))
  onTestFinished(() => rmSync(parent, { recursive: true }))
  const disk = mountSmallDisk(parent, 1)
  if (!disk) return context.skip('Nobody may mount a disk here')
  onTestFinished(disk.dispose)
  const folder = join(parent, 'not', 'made')
  checkRoom(folder)
  expect(readdirSync(parent)).toEqual([])

  disk.fill()
  expect(() => checkRoom(parent)).toThrow(`${parent}. There is not enough space left on the disk.`)
  disk.setReadOnly(true)
  expect(() => checkRoom(folder)).toThrow(`${folder}. The disk is read-only.`)
})
