import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { dirname } from 'node:path'

const maximumBytes = 5_000_000

/**
 * A log that keeps its last lines through a crash: each is on the disk before the call returns. When it grows too
 * long, it starts anew and the old one stays beside it for one more round.
 */
export class LogFile {
  readonly path: string
  private size: number

  constructor(path: string) {
    this.path = path
    mkdirSync(dirname(path), { recursive: true })
    this.size = statSync(path, { throwIfNoEntry: false })?.size ?? 0
  }

  write(line: string) {
    try {
      if (this.size > maximumBytes) {
        renameSync(this.path, `${this.path}.old`)
        this.size = 0
      }
      appendFileSync(this.path, line)
      this.size += line.length
    } catch {
      // A full disk must not stop the application for the sake of its log.
    }
  }
}
