import { createStore, type PersistentStore } from '../system/persistentStore'
import { generateId } from '../values/ids'
import { takeGoodParts } from '../values/takeGoodParts'
import { Settings } from './Settings'

type DefaultIdSetting = 'defaultFileExportPresetId' | 'defaultSyncSettingsPresetId'

/** Named presets of one kind: those of the factory, the user's own in a store, and which of them is the default. */
export class PresetEditor<Preset extends { label: string }> {
  private readonly factoryPresets: ReadonlyMap<string, Preset>
  private readonly factoryDefaultPresetId: string
  private readonly storeName: string
  private openedStore?: PersistentStore
  private readonly userDefaultPresetIdSettingKey?: DefaultIdSetting
  private defaultPresetId: string

  /** Without a setting, the choice of the default ends with this object. */
  constructor(
    factoryPresets: Readonly<Record<string, Preset>>,
    factoryDefaultPresetId: string,
    storeName: string,
    settingKey?: DefaultIdSetting,
  ) {
    this.factoryPresets = new Map(Object.entries(factoryPresets))
    this.factoryDefaultPresetId = factoryDefaultPresetId
    this.storeName = storeName
    this.userDefaultPresetIdSettingKey = settingKey
    this.defaultPresetId = (settingKey && Settings[settingKey]) || factoryDefaultPresetId
  }

  /** Opened when it is first needed, as every project has an editor. */
  private get userPresetsStore(): PersistentStore {
    this.openedStore ??= createStore(this.storeName)
    return this.openedStore
  }

  getPreset(id: string): Preset | undefined {
    const stored = takeGoodParts<Preset>(this.userPresetsStore.get(id), { label: '' })
    return stored ?? this.factoryPresets.get(id)
  }

  /** Ids that name no preset are left out. */
  getPresetsForIds(ids: readonly string[]): ({ id: string } & Preset)[] {
    return ids.flatMap(id => {
      const preset = this.getPreset(id)
      return preset ? [{ id, ...preset }] : []
    })
  }

  getFactoryPresetIds(): string[] {
    return [...this.factoryPresets.keys()]
  }

  getUserPresetIds(): string[] {
    return Object.keys(this.userPresetsStore.getAllValues())
  }

  isUserPreset(id: string): boolean {
    return this.userPresetsStore.has(id)
  }

  /** It may name no preset: the setting can come from an editor with other factory presets. */
  getDefaultPresetId(): string {
    return this.defaultPresetId
  }

  /** False for an id that names no preset. */
  setDefaultPresetId(id: string): boolean {
    if (!this.getPreset(id)) return false
    this.defaultPresetId = id
    if (this.userDefaultPresetIdSettingKey) Settings[this.userDefaultPresetIdSettingKey] = id
    return true
  }

  /** Returns the new preset's id. The one that it replaces goes, and may have been the default. */
  savePreset(preset: Preset, replacedId?: string): string {
    const id = generateId()
    this.addUserPreset(id, preset)
    if (replacedId === this.defaultPresetId) this.setDefaultPresetId(id)
    if (replacedId) this.deletePreset(replacedId)
    return id
  }

  addUserPreset(id: string, preset: Preset): void {
    this.userPresetsStore.set(id, preset)
  }

  deletePreset(id: string): void {
    this.userPresetsStore.delete(id)
    if (id === this.defaultPresetId) this.setDefaultPresetId(this.factoryDefaultPresetId)
  }
}
