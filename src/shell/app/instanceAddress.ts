import { randomBytes } from 'node:crypto'
import { lstatSync, mkdtempSync, rmdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, isAbsolute, join } from 'node:path'

const pipes = '\\\\.\\pipe\\'
const prefix = 'instance-'
const socketName = 'socket'

/** In bytes. Systems allow a socket's path 103 or a few more, and cut off or refuse a longer one. */
const longestPath = 103

/**
 * Where an instance can listen. It is new at each start, so nobody can take it in advance, and outside of Windows it
 * lies in a folder that only this user can enter.
 */
export function createAddress(): string {
  if (process.platform === 'win32') return `${pipes}${prefix}${randomBytes(16).toString('hex')}`
  // The first is the only one that no system sweeps while a program runs.
  for (const parent of [process.env.XDG_RUNTIME_DIR ?? '', tmpdir(), '/tmp']) {
    const length = Buffer.byteLength(join(parent, `${prefix}XXXXXX`, socketName))
    if (!isAbsolute(parent) || length > longestPath) continue
    try {
      return join(mkdtempSync(join(parent, prefix)), socketName)
    } catch {
      // It is missing, or belongs to the user that this one has changed from.
    }
  }
  throw new Error('No temporary folder takes the socket of this instance.')
}

/** Once a killed instance's folder has been swept away, another user can make one of the same name. */
export function isOwnAddress(address: string): boolean {
  if (process.platform === 'win32') return address.startsWith(pipes)
  try {
    const { uid, mode } = lstatSync(dirname(address))
    return address.endsWith(`/${socketName}`) && uid === process.geteuid!() && (mode & 0o077) === 0
  } catch {
    return false
  }
}

export function removeAddress(address: string) {
  if (process.platform === 'win32' || !isOwnAddress(address)) return
  try {
    rmSync(address, { force: true })
    rmdirSync(dirname(address))
  } catch {
    // Another start was quicker. What stays is in nobody's way.
  }
}
