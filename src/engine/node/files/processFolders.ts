import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { uptime } from 'node:os'
import { join } from 'node:path'

/** Makes a folder that belongs to this process. What killed ones have left beside it goes first: it may fill the disk. */
export function makeProcessFolder(parent: string): string {
  mkdirSync(parent, { recursive: true })
  removeLeftBehind(parent)
  return mkdtempSync(join(parent, `${process.pid}-`))
}

/** Of the folders of processes, removes those whose process has ended. */
export function removeLeftBehind(parent: string): void {
  for (const name of readdirSync(parent)) if (isLeftBehind(parent, name)) tryToRemove(join(parent, name))
}

/** A file that another program still holds open stays until a later start. */
export function tryToRemove(path: string): void {
  try {
    rmSync(path, { recursive: true, force: true })
  } catch {}
}

function isLeftBehind(parent: string, name: string): boolean {
  const processId = /^(\d+)-/.exec(name)?.[1]
  if (!processId) return false
  if (!isRunning(Number(processId))) return true
  // After a power cut, another process may have the number.
  const startOfSystem = Date.now() - uptime() * 1000
  return (statSync(join(parent, name), { throwIfNoEntry: false })?.mtimeMs ?? 0) < startOfSystem
}

export function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
