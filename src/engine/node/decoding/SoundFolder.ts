import { join } from 'node:path'
import { makeProcessFolder, tryToRemove } from '../files/processFolders'

/** Holds decoded sounds while they are in use; what a killed process left behind goes with the next start. */
export class SoundFolder {
  readonly path: string
  private fileCount = 0
  private readonly onExit = () => this.dispose()

  constructor(parent: string) {
    this.path = makeProcessFolder(parent)
    process.once('exit', this.onExit)
  }

  newFile(): string {
    return join(this.path, `${++this.fileCount}.wav`)
  }

  remove(file: string): void {
    tryToRemove(file)
  }

  dispose(): void {
    process.off('exit', this.onExit)
    tryToRemove(this.path)
  }
}
