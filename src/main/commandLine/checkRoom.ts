import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { explainFileError } from '../../renderer/model/project/files/explainFileError'

/** More than the answer to any line. */
const ROOM = Buffer.alloc(2 ** 18)

/**
 * Fails unless files can be written to the folder, which may still have to be made. Through one the client hears from
 * its instance, and through another the next line finds that instance.
 */
export function checkRoom(folder: string): void {
  try {
    const probe = mkdtempSync(join(findExisting(folder), 'verbolo-probe-'))
    try {
      writeFileSync(join(probe, 'room'), ROOM)
    } finally {
      rmSync(probe, { recursive: true, force: true })
    }
  } catch (error) {
    throw new Error(`Verbolo is unable to write to ${folder}. ${explainFileError(error).message}`)
  }
}

const findExisting = (folder: string): string =>
  existsSync(folder) || dirname(folder) === folder ? folder : findExisting(dirname(folder))
