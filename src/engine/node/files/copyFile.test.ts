import {
  chmodSync,
  chownSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { copyFile, copyInPieces } from './copyFile'

function openFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'copy-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return folder
}

test.runIf(process.platform === 'linux')(
  'a copy that was taken but did not arrive fails, and goes',
  async () => {
    const folder = openFolder()
    const [source, copy] = ['sound', 'copy'].map(name => join(folder, name))
    writeFileSync(source, 'so it goes')
    symlinkSync('/dev/null', copy)
    await expect(copyInPieces(source, copy)).rejects.toThrow('ENOSPC')
    expect(readdirSync(folder)).toEqual(['sound'])
  },
)

test.runIf(process.platform === 'linux')(
  'in a folder that a group shares, a copy belongs to the group',
  async ({ skip }) => {
    const [source, folder] = [join(openFolder(), 'sound'), openFolder()]
    writeFileSync(source, 'so it goes')
    const { uid, gid } = statSync(source)
    const otherGroup = process.getgroups!().find(group => group !== gid) ?? 1
    try {
      chownSync(folder, uid, otherGroup)
    } catch {
      skip('This user belongs to one group only.')
    }
    chmodSync(folder, 0o2770)
    await copyFile(source, join(folder, 'copy'))
    expect(statSync(join(folder, 'copy')).gid).toBe(otherGroup)
  },
)
