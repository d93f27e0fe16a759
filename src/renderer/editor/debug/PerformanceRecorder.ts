import { getDefaultProjectDirectory } from '../../foundation/settings/defaultFolders'
import { join, writeFile } from '../../foundation/system/files'

type Metadata = Record<string, unknown>

/** Times are milliseconds since the page started. */
interface Entry {
  time: number
  start: number
  end: number
  metadata: { start: Metadata; end: Metadata }
}

/** For measuring while you work on something: put `startRecording` around it, and save from the Debug menu. */
export class PerformanceRecorder {
  readonly entries: Record<string, Entry[]> = Object.create(null)

  record(event: string, start: number, startMetadata: Metadata, end: number, endMetadata: Metadata): Entry {
    const entry = { time: end - start, start, end, metadata: { start: startMetadata, end: endMetadata } }
    this.entries[event] ??= []
    this.entries[event].push(entry)
    return entry
  }

  /** Returns what stops it. */
  startRecording(event: string, startMetadata: Metadata = {}) {
    const start = performance.now()
    return (endMetadata: Metadata = {}) =>
      this.record(event, start, startMetadata, performance.now(), endMetadata)
  }

  async writeToFile(): Promise<void> {
    const folder = await getDefaultProjectDirectory()
    if (folder.isErr()) return
    const name = `${new Date().toISOString().replaceAll(':', '-')}.json`
    await writeFile(join(folder.value, name), JSON.stringify(this.entries))
  }
}

export const performance_recorder_default = new PerformanceRecorder()
