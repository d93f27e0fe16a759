import { basename, join } from 'node:path'
import type { ShellLog } from '../Shell'
import { JsonStore } from './JsonStore'

/** The stores of a folder: one object per name for the whole run. */
export class Stores {
  private readonly folder: string
  private readonly log: ShellLog
  private readonly stores = new Map<string, JsonStore>()

  constructor(folder: string, log: ShellLog) {
    this.folder = folder
    this.log = log
  }

  open(name: string): JsonStore {
    const opened = this.stores.get(name)
    if (opened) return opened
    // Names also come from pages.
    if (!name || basename(name) !== name) throw new Error(`"${name}" can't be the name of a store.`)
    const store = new JsonStore(join(this.folder, `${name}.json`), this.log)
    this.stores.set(name, store)
    return store
  }

  flush() {
    for (const store of this.stores.values()) store.flush()
  }
}
