import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { uptime } from 'node:os'
import { join } from 'node:path'

/** Holds decoded sounds while they are in use; what a killed process left behind goes with the next start. */
export class SoundFolder {
  readonly path: string
  private fileCount = 0
  private readonly onExit = () => this.dispose()

  constructor(parent: string) {
    mkdirSync(parent, { recursive: true })
    // First of all: it may be what fills the disk.
    for (const name of readdirSync(parent)) if (isLeftBehind(parent, name)) remove(join(parent, name))
    this.path = mkdtempSync(join(parent, `${process.pid}-`))
    process.once('exit', this.onExit)
  }

  newFile(): string {
    return join(this.path, `${++this.fileCount}.wav`)
  }

  remove(file: string): void {
    remove(file)
  }

  dispose(): void {
    process.off('exit', this.onExit)
    remove(this.path)
  }
}

function isLeftBehind(parent: string, name: string): boolean {
  const processId = /^(\d+)-/.exec(name)?.[1]
  if (!processId) return false
  if (!isRunning(Number(processId))) return true
  // After a power cut, another process may have the number.
  const startOfSystem = Date.now() - uptime() * 1000
  return (statSync(join(parent, name), { throwIfNoEntry: false })?.mtimeMs ?? 0) < startOfSystem
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/** A file that another program still holds open stays until a later start. */
function remove(path: string): void {
  try {
    rmSync(path, { recursive: true, force: true })
  } catch {}
}
