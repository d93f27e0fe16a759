import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Holds this process's decoded sounds; what a killed process left behind goes with the next start. */
export class SoundFolder {
  readonly path: string
  private fileCount = 0
  private readonly onExit = () => this.dispose()

  constructor(parent = join(tmpdir(), 'decoded-sound')) {
    this.path = join(parent, `${process.pid}`)
    mkdirSync(this.path, { recursive: true })
    for (const name of readdirSync(parent)) {
      if (/^\d+$/.test(name) && !isRunning(Number(name))) remove(join(parent, name))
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
