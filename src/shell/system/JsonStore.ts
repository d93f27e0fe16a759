import { copyFileSync, readFileSync, renameSync } from 'node:fs'
import type { ShellLog, ShellStore } from '../Shell'
import { replaceFile } from './replaceFile'

/** Waiting for the disk takes milliseconds: a setting that follows the mouse must not do it at every step. */
const pauseBetweenFlushes = 1000

/** Values by key in one JSON file, which is whole at any moment, whenever the process ends. */
export class JsonStore implements ShellStore {
  private readonly file: string
  private readonly log: ShellLog
  private readonly values: Map<string, string>
  /** A write has failed: the file lacks the last values. */
  private isBehind = false
  private lastFlush = 0
  private flushTimer: NodeJS.Timeout | undefined

  constructor(file: string, log: ShellLog) {
    this.file = file
    this.log = log
    this.values = new Map(Object.entries(this.read()).map(([key, value]) => [key, JSON.stringify(value)]))
  }

  get(key: string): unknown {
    const value = this.values.get(key)
    return value && JSON.parse(value)
  }

  set(key: string, value: unknown) {
    const text = JSON.stringify(value)
    if (text === undefined) this.delete(key)
    else if (text !== this.values.get(key) || this.isBehind) {
      this.values.set(key, text)
      this.write()
    }
  }

  delete(key: string) {
    if (this.values.delete(key) || this.isBehind) this.write()
  }

  has(key: string): boolean {
    return this.values.has(key)
  }

  getAllValues(): Record<string, unknown> {
    return JSON.parse(this.toText())
  }

  keepCopy() {
    const copy = this.getNameOfCopy()
    copyFileSync(this.file, copy)
    this.log.warn(`The store ${this.file} as it was is kept as ${copy}.`)
  }

  /** Makes sure that the last values also survive a power cut. */
  flush() {
    if (!this.flushTimer && !this.isBehind) return
    clearTimeout(this.flushTimer)
    this.flushTimer = undefined
    try {
      this.write(true)
    } catch (error) {
      this.log.error(`The store ${this.file} lacks its last values.`, error)
    }
  }

  private read(): Record<string, unknown> {
    try {
      const values = JSON.parse(readFileSync(this.file, 'utf8'))
      if (typeof values === 'object' && values && !Array.isArray(values)) return values
      throw new Error('It holds no values by key.')
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') this.keepAside(error)
      return {}
    }
  }

  private keepAside(reason: unknown) {
    const aside = this.getNameOfCopy()
    this.log.error(
      `The store ${this.file} can't be read. It is kept as ${aside}, and an empty one takes its place.`,
      reason,
    )
    try {
      renameSync(this.file, aside)
    } catch (error) {
      this.log.error('It can only stay where it is.', error)
    }
  }

  private getNameOfCopy() {
    return `${this.file}.damaged-${Date.now()}`
  }

  private write(isFinal = false) {
    const now = Date.now()
    const mustFlush = isFinal || now - this.lastFlush > pauseBetweenFlushes
    if (mustFlush) this.lastFlush = now
    else this.flushTimer ??= setTimeout(() => this.flush(), pauseBetweenFlushes).unref()
    this.isBehind = true
    replaceFile(this.file, this.toText(), mustFlush)
    this.isBehind = false
  }

  private toText(): string {
    return `{${[...this.values].map(([key, text]) => `${JSON.stringify(key)}:${text}`).join(',\n')}}`
  }
}
