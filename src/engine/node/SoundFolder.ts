import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Holds decoded sounds while they are in use; what a killed process left behind goes with the next start. */
export class SoundFolder {
  readonly path: string
  private fileCount = 0
  private readonly onExit = () => this.dispose()

  constructor(parent = join(tmpdir(), 'decoded-sound')) {
    mkdirSync(parent, { recursive: true })
    this.path = mkdtempSync(join(parent, `${process.pid}-`))
    for (const name of readdirSync(parent)) {
      const processId = /^(\d+)-/.exec(name)?.[1]
      if (processId && !isRunning(Number(processId))) remove(join(parent, name))
    }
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
