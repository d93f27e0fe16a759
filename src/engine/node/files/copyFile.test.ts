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
    const folder = mkdtempSync(join(tmpdir(), 'copy-'))
    onTestFinished(() => rmSync(folder, { recursive: true }))
    const [source, copy] = ['sound', 'copy'].map(name => join(folder, name))
    writeFileSync(source, 'so it goes')
    symlinkSync('/dev/null', copy)
    await expect(copyInPieces(source, copy)).rejects.toThrow('ENOSPC')
    expect(readdirSync(folder)).toEqual(['sound'])
  },
)

const [user, ownGroup] = [process.getuid?.(), process.getgid?.()]
const otherGroup = user === 0 ? 1 : process.getgroups?.().find(group => group !== ownGroup)

test.runIf(process.platform === 'linux' && otherGroup !== undefined)(
  'in a folder that a group shares, a copy belongs to the group',
  async () => {
    const [source, folder] = [join(openFolder(), 'sound'), openFolder()]
    writeFileSync(source, 'so it goes')
    chownSync(folder, user!, otherGroup!)
    chmodSync(folder, 0o2770)
    await copyFile(source, join(folder, 'copy'))
    expect([statSync(source).gid, statSync(join(folder, 'copy')).gid]).toEqual([ownGroup, otherGroup])
  },
)
