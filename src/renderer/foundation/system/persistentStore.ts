import { app_info_default } from '../appInfo'
import { invokableCommands } from '../messages/requestNames'
import { getMainThreadShim, getPageShim, type MainThreadStore, type PageShim } from './nodeShim'

const toStoreName = (kind: string) => `norvane-verbolo-${kind}-${app_info_default.channel}`

/** The names of the stores. Builds of different channels never share one. */
export const StaticSettings = {
  configStoreFileName: toStoreName('config'),
  vstPresetsStoreFileName: toStoreName('vst-presets'),
  vstEffectChainStoreFileName: toStoreName('vst-effect-chains'),
  fileExportPresetStoreFileName: toStoreName('file-export-preset'),
  userAnalyticsFileName: toStoreName('user-analytics'),
  syncSettingsPresetsFileName: toStoreName('sync-settings-presets'),
  ttsSettingsPresetsFileName: toStoreName('mstts-settings-presets'),
  recentEffectsStoreFileName: toStoreName('recent-effects'),
  ttsCustomVoicesFileName: toStoreName('custom-voices-settings'),
} as const

export type PersistentStore = MainThreadStore | StoreClient

/** Keep what you get: in the page each client reads the whole store once and then knows only its own writes. */
export function createStore(storeName: string): PersistentStore {
  const page = getPageShim()
  if (page) return new StoreClient(storeName, page.messenger)
  const main = getMainThreadShim()
  if (main) return main.createStore(storeName)
  throw new Error('Could not create store for thread')
}

/** A store of the main process as the page uses it. A write is readable at once; await it to know that it is stored. */
export class StoreClient {
  private values: Record<string, unknown> = {}
  private hasLoadedValues = false
  private readonly storeName: string
  private readonly messenger: PageShim['messenger']

  constructor(storeName: string, messenger: PageShim['messenger']) {
    this.storeName = storeName
    this.messenger = messenger
  }

  get(key: string): unknown {
    return this.has(key) ? this.values[key] : undefined
  }

  has(key: string): boolean {
    this.lazyLoadValues()
    return Object.hasOwn(this.values, key) && this.values[key] !== undefined
  }

  set(key: string, value: unknown): Promise<void> {
    this.lazyLoadValues()
    this.values[key] = value
    return this.request(invokableCommands.setStoreValue, key, value)
  }

  delete(key: string): Promise<void> {
    this.lazyLoadValues()
    delete this.values[key]
    return this.request(invokableCommands.deleteStoreValue, key)
  }

  /** Later writes of this client show in the returned record. */
  getAllValues(): Record<string, unknown> {
    this.lazyLoadValues()
    return this.values
  }

  lazyLoadValues(): void {
    if (this.hasLoadedValues) return
    this.values = this.messenger.sendSync(invokableCommands.getAllStoreValues, this.storeName)
    this.hasLoadedValues = true
  }

  /** Hardly anybody waits for a write, and a rejection that nobody handles would end the application. */
  private request(change: 'setStoreValue' | 'deleteStoreValue', ...args: unknown[]): Promise<void> {
    const writing: Promise<void> = this.messenger.invoke(change, this.storeName, ...args)
    writing.catch(error => console.error(`Unable to write to the store ${this.storeName}`, error))
    return writing
  }
}
