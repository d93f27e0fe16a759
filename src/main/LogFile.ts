import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { dirname } from 'node:path'

const maximumBytes = 5_000_000

/**
 * A log that keeps its last lines through a crash: each is on the disk before the call returns. When it grows too
 * long, it starts anew and the old one stays beside it for one more round.
 */
export class LogFile {
  readonly path: string
  private size: number | undefined

  constructor(path: string) {
    this.path = path
  }

  write(line: string) {
    try {
      this.size ??= this.open()
      if (this.size > maximumBytes) {
        renameSync(this.path, `${this.path}.old`)
        this.size = 0
      }
      appendFileSync(this.path, line)
      this.size += line.length
    } catch {
      // A full or closed disk must not stop the application for the sake of its log.
    }
  }

  private open(): number {
    mkdirSync(dirname(this.path), { recursive: true })
    return statSync(this.path, { throwIfNoEntry: false })?.size ?? 0
  }
}
