import { createStore, StaticSettings } from '../../foundation/system/persistentStore'
import { generateId } from '../../foundation/values/ids'
import type { StoredVoiceConfig, TtsProviderConfig } from '../strategies/TtsProviderStrategy'

export const META_KEY = '__meta'
export const CURRENT_SCHEMA_VERSION = 3

/** A voice that the user has saved with options and a name of their own. */
export interface CustomVoiceRecord {
  readonly storeId: string
  readonly label: string
  /** The provider's id of the stock voice or clone that it is made from. */
  readonly voiceId: string
  readonly providerConfig: StoredVoiceConfig
}

interface SchemaRecord {
  readonly schemaVersion: number
  readonly migratedAt?: string
}

const has = (value: unknown, member: string) => (value as Record<string, unknown> | null)?.[member] != null
export const isVoice = (value: unknown): value is CustomVoiceRecord => has(value, 'providerConfig')
export const isMeta = (value: unknown): value is SchemaRecord =>
  has(value, 'schemaVersion') && !isVoice(value)

/** The store of custom voices. In the page each instance loads it once, and then sees only its own writes. */
export class CustomVoiceEditor {
  private readonly store = createStore(StaticSettings.ttsCustomVoicesFileName)

  constructor() {
    this.ensureSchemaMetadata()
  }

  getVoiceById(storeId: string): CustomVoiceRecord | null {
    const value = this.store.get(storeId)
    return isVoice(value) ? value : null
  }

  getAllVoices(): CustomVoiceRecord[] {
    return Object.values(this.store.getAllValues()).filter(isVoice)
  }

  /** Returns the new record's store id. */
  saveCustomVoice(voiceId: string, label: string, config: TtsProviderConfig): string {
    const storeId = generateId()
    this.write(storeId, {
      storeId,
      label,
      voiceId,
      providerConfig: ttsProviderConfigToStorableConfig(config),
    })
    return storeId
  }

  /** A blank label keeps the old one. */
  updateCustomVoice(storeId: string, providerConfig: StoredVoiceConfig, label = ''): void {
    const record = this.getVoiceById(storeId)
    if (record) this.write(storeId, { ...record, providerConfig, label: label.trim() || record.label })
  }

  deleteCustomVoice(storeId: string): void {
    this.store.delete(storeId)
  }

  getMetadata(): SchemaRecord | null {
    const value = this.store.get(META_KEY)
    return isMeta(value) ? value : null
  }

  getCurrentSchemaVersion(): number {
    return this.getMetadata()?.schemaVersion ?? 0
  }

  shouldMigrate(): boolean {
    const version = this.getMetadata()?.schemaVersion
    return typeof version === 'number' && version < CURRENT_SCHEMA_VERSION
  }

  completeMigration(): void {
    this.write(META_KEY, { schemaVersion: CURRENT_SCHEMA_VERSION, migratedAt: new Date().toISOString() })
  }

  private ensureSchemaMetadata(): void {
    try {
      if (!this.getMetadata()) this.write(META_KEY, { schemaVersion: 0 })
    } catch (error) {
      console.error('Failed to ensure schema metadata for custom voice store: ', error)
    }
  }

  private write(key: string, value: CustomVoiceRecord | SchemaRecord): void {
    this.store.set(key, value)
  }
}

/** Without the output format: the quality is chosen when speech is generated. */
export function ttsProviderConfigToStorableConfig(config: TtsProviderConfig): StoredVoiceConfig {
  const { provider, model, params } = config
  const { outputFormat: _microsoftFormat, output_format: _elevenLabsFormat, ...settings } = params.settings
  return provider === 'microsoft'
    ? { provider, params: { ...params, settings } }
    : { provider: 'elevenlabs', model, params: { ...params, settings } }
}
