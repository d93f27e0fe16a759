/*
 * Joins the factory presets, which are constants, with the user's presets and default choice,
 * which live in a store under each effect's id. The class keeps no copy: every question reads the
 * store, and every change reads an effect's entry, builds a new one and writes it back whole. That
 * is how editors of several projects agree without telling each other. Lookups that can fail
 * return a `Result` rather than throw.
 */
import { err, ok, type Result } from 'neverthrow'
import { entryOf } from '../../engine/effects'
import { StaticSettings } from '../foundation/system/persistentStore'
import { anyKey, takeGoodParts } from '../foundation/values/takeGoodParts'
import { type EffectPreset, effectPresets } from './effectPresets'
import { getEffectStore } from './effectStores'

type PresetSet = 'system-presets' | 'user-presets' | 'all-presets'

/** What is stored under an effect's id. */
interface EffectPresetsEntry {
  /** The oldest first. */
  userPresets: EffectPreset[]
  /** Given to a newly added effect; empty for none. */
  defaultPreset: string
}

/**
 * The example that stored data is read against: as it is for one effect's entry, and under
 * `anyKey` for the whole store.
 */
const example = { userPresets: [{ id: '' }] }

/**
 * An effect that isn't in the table, such as a user's plug-in, gets an empty list here, and so an
 * empty default id below.
 */
const getFactoryPresets = (effectId: string) => entryOf(effectPresets, effectId) ?? []
const getFirstFactoryPresetId = (effectId: string) => getFactoryPresets(effectId)[0]?.id ?? ''

/** The presets of every effect: those that come with it, and the user's own, which all projects share. */
export class VstPresetEditor {
  getEffectPresets(effectId: string, presetSet: PresetSet = 'all-presets'): readonly EffectPreset[] {
    if (presetSet === 'system-presets') return getFactoryPresets(effectId)
    const { userPresets } = this.readEntry(effectId)
    // Factory presets come first, so `getEffectPreset` picks the factory one if a user's preset of
    // the same effect has its id. `findPresetById` prefers the user's.
    return presetSet === 'user-presets' ? userPresets : [...getFactoryPresets(effectId), ...userPresets]
  }

  getEffectPreset(effectId: string, presetId: string): Result<EffectPreset, string> {
    const preset = findById(this.getEffectPresets(effectId), presetId)
    return preset ? ok(preset) : err(`Invalid presetId: ${presetId}`)
  }

  /** Looks under all effects, first among the user's presets. */
  findPresetById(presetId: string): Result<{ preset: EffectPreset; effectName: string }, string> {
    const stored = this.store.getAllValues()
    const entries = Object.entries(
      takeGoodParts<Record<string, EffectPresetsEntry>>(stored, { [anyKey]: example }) ?? {},
    )
    // The order decides, as the first match wins: stored entries, then the factory table. An id
    // that two effects share yields the effect that is listed first, so callers who know the
    // effect should use `getEffectPreset`.
    const presetLists = [
      ...entries.map(([effectName, { userPresets }]) => [effectName, userPresets] as const),
      ...Object.entries(effectPresets),
    ]
    for (const [effectName, presets] of presetLists) {
      const preset = findById(presets, presetId)
      if (preset) return ok({ preset, effectName })
    }
    return err(`Preset with ID ${presetId} not found`)
  }

  getDefaultPresetId(effectId: string): string {
    return this.readEntry(effectId).defaultPreset
  }

  setDefaultPresetId(effectId: string, presetId: string): void {
    // The id is stored as given, without a look at whether such a preset exists.
    this.writeEntry(effectId, { ...this.readEntry(effectId), defaultPreset: presetId })
  }

  /** Undefined for a parameter that the preset leaves alone. */
  getPresetParameterValue(
    effectId: string,
    presetId: string,
    parameterName: string,
  ): Result<string | undefined, string> {
    // Two outcomes to keep apart: an unknown preset is an error, whose message is replaced here,
    // while a known preset without this parameter is a success with undefined.
    return this.getEffectPreset(effectId, presetId)
      .map(({ values }): string | undefined => values[parameterName])
      .mapErr(() => `Could not get the parameter value for ${presetId}::${parameterName}`)
  }

  createUserPreset(effectId: string, preset: EffectPreset): void {
    const { userPresets, defaultPreset } = this.readEntry(effectId)
    // Appending keeps the oldest first. The default stays as it was, so a new preset has to be
    // made the default separately.
    this.writeEntry(effectId, { userPresets: [...userPresets, preset], defaultPreset })
  }

  /** A default that goes gives way to the effect's first factory preset. */
  removeUserPreset(effectId: string, presetId: string): void {
    const { userPresets, defaultPreset } = this.readEntry(effectId)
    // Without the check for -1 below, `toSpliced(-1, 1)` would drop the user's last preset when
    // the id is unknown. If "mine" was the default and goes, a de-esser falls back to its first
    // factory preset and a plug-in to the empty string.
    const index = userPresets.findIndex(preset => preset.id === presetId)
    this.writeEntry(effectId, {
      userPresets: index < 0 ? userPresets : userPresets.toSpliced(index, 1),
      defaultPreset: defaultPreset === presetId ? getFirstFactoryPresetId(effectId) : defaultPreset,
    })
  }

  private get store() {
    return getEffectStore(StaticSettings.vstPresetsStoreFileName)
  }

  private readEntry(effectId: string): EffectPresetsEntry {
    const entry = takeGoodParts<EffectPresetsEntry>(this.store.get(effectId), example)
    // Nothing is written for an effect until its first change. From then on its default is the
    // stored one, no longer worked out from the factory list.
    return entry ?? { userPresets: [], defaultPreset: getFirstFactoryPresetId(effectId) }
  }

  /**
   * Replaces the whole entry, so callers must pass on the field they don't change.
   */
  private writeEntry(effectId: string, entry: EffectPresetsEntry): void {
    this.store.set(effectId, entry)
  }
}

const findById = (presets: readonly EffectPreset[], id: string) => presets.find(preset => preset.id === id)
