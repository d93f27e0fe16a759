import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

/** A reader finds the old or the new text, never a part of one. */
export function replaceFile(file: string, text: string, mustFlush: boolean) {
  mkdirSync(dirname(file), { recursive: true })
  const beside = `${file}.partial`
  const handle = openSync(beside, 'w', 0o600)
  try {
    writeFileSync(handle, text)
    if (mustFlush) fsyncSync(handle)
  } finally {
    closeSync(handle)
  }
  try {
    renameSync(beside, file)
  } catch (error) {
    rmSync(beside, { force: true })
    throw error
  }
}
