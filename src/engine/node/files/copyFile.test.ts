import { mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { copyInPieces } from './copyFile'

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
