import { deprecatedKlevgrandNoiseRemoverEffectName, effects, vstPrefix } from '../../../../engine/effects'
import type { ParameterTexts } from '../../../effects/effectPresets'
import { getEffectStore } from '../../../effects/effectStores'
import { isVSTEffect } from '../../../effects/pluginHealth'
import type { VstPresetEditor } from '../../../effects/VstPresetEditor'
import { StaticSettings } from '../../../foundation/system/persistentStore'
import { generateId } from '../../../foundation/values/ids'
import { areClose } from '../../../foundation/values/numeric'
import { anyKey, takeGoodParts } from '../../../foundation/values/takeGoodParts'
import type { UpdatableProject } from '../edits/EditedProject'

export interface EffectSettings {
  parameters: ParameterTexts
  presetId: string
  /** A plug-in's whole state, in place of parameters. */
  vst3MemoryString?: string
  /** A plug-in's file. */
  vstPath?: string
}

interface EffectChainEntry extends EffectSettings {
  /** The effect's id. */
  name: string
  /** Missing in chains from before the flag existed. */
  enabled?: boolean
}

interface EffectChain {
  name: string
  effects: EffectChainEntry[]
}

const example = { name: '', effects: [{ name: '' }] }

interface ChainProject extends UpdatableProject {
  readonly isDisposed: boolean
}

/** What sets the project's effects, one by one. */
interface EffectEditor {
  readonly presetEditor: VstPresetEditor
  getEffectParameterValues(index: number): ParameterTexts
  getPresetIdForEffect(index: number): string
  addEffect(effectId: string, settings: undefined, sandboxed: boolean): boolean
  applySettings(index: number, settings: EffectSettings): void
  setEffectEnabled(index: number, enabled: boolean): void
  removeAllEffects(): void
  loadPlugin(vstPath: string, id: string): Promise<boolean>
  offerWindow(index: number): void
}

/** The chains of effects that the user saved under a name. All projects share them. */
export class EffectChains {
  /** The id of the chain that the project's effects came from; empty for none. */
  currentEffectChain = ''
  private isApplying = false
  private readonly project: ChainProject
  private readonly vstEditor: EffectEditor

  constructor(project: ChainProject, vstEditor: EffectEditor) {
    this.project = project
    this.vstEditor = vstEditor
  }

  getEffectChainNamesAndIds(): { id: string; name: string }[] {
    return Object.entries(this.readAll()).map(([id, { name }]) => ({ id, name }))
  }

  /** Replaces a chain of the same name. Returns the chain's id. */
  saveCurrentValuesAsEffectChain(name: string): string {
    const id = this.getEffectChainNamesAndIds().find(chain => chain.name === name)?.id ?? generateId()
    const effects = this.project.audioModel
      .getEffects()
      .map((effectId, index) => this.createEntry(effectId, index))
    this.write(id, { name, effects })
    return id
  }

  private createEntry(effectId: string, index: number): EffectChainEntry {
    const { vstEditor } = this
    const { audioModel } = this.project
    const isPlugin = isVSTEffect(effectId)
    return {
      parameters: isPlugin ? {} : vstEditor.getEffectParameterValues(index),
      presetId: vstEditor.getPresetIdForEffect(index) || vstEditor.presetEditor.getDefaultPresetId(effectId),
      name: effectId,
      enabled: audioModel.isEffectEnabled(index),
      vst3MemoryString: isPlugin ? audioModel.getVST3MemoryString(index) : '',
      vstPath: isPlugin ? audioModel.getPathForVSTEffect(effectId) : '',
    }
  }

  deleteEffectChain(id: string): void {
    this.store.delete(id)
  }

  /** Whether the project's effects sound different. Switching one off doesn't count. */
  effectChainIsModified(id: string): boolean {
    const chain = this.read(id)
    if (!chain) return false
    const effectIds = this.project.audioModel.getEffects()
    return (
      effectIds.length !== chain.effects.length ||
      chain.effects.some((entry, index) => entry.name !== effectIds[index] || this.isModified(entry, index))
    )
  }

  private isModified({ name, parameters, vst3MemoryString }: EffectChainEntry, index: number): boolean {
    const { audioModel } = this.project
    if (vst3MemoryString && isVSTEffect(name)) {
      return audioModel.getVST3MemoryString(index) !== vst3MemoryString
    }
    const values = audioModel.getEffectParameterValues(index)
    return Object.entries(values).some(
      ([parameter, value]) =>
        parameters[parameter] !== undefined &&
        !areClose(value, audioModel.convertStringToNormalizedValue(index, parameter, parameters[parameter])),
    )
  }

  /** Replaces all effects of the project, as one undo step. Refused while another chain's plug-ins are loading. */
  async setCurrentValuesFromEffectChain(id: string): Promise<void> {
    this.upgradeEffectChainIfNecessary(id)
    const chain = this.read(id)
    if (!chain || this.isApplying) return
    this.isApplying = true
    const loaded = await this.loadPlugins(chain).finally(() => {
      this.isApplying = false
    })
    if (this.project.isDisposed) return
    this.project.update(() => {
      this.vstEditor.removeAllEffects()
      for (const entry of chain.effects) this.addEntry(entry, loaded.has(entry))
    })
  }

  /** The entries whose plug-ins can be used. */
  private async loadPlugins({ effects }: EffectChain): Promise<Set<EffectChainEntry>> {
    const loaded = new Set<EffectChainEntry>()
    for (const entry of effects) {
      if (!entry.vstPath || this.project.isDisposed) continue
      const id = entry.name.slice(vstPrefix.length)
      if (await this.vstEditor.loadPlugin(entry.vstPath, id)) loaded.add(entry)
    }
    return loaded
  }

  private addEntry(entry: EffectChainEntry, isLoadedPlugin: boolean): void {
    const { vstEditor } = this
    const { name, presetId } = entry
    // A plug-in that can't be loaded keeps its place: its file may come back.
    const isAdded = vstEditor.addEffect(name, undefined, isVSTEffect(name))
    // A built-in effect that is listed twice: its values must not go to another one.
    if (!isAdded) return

    const index = this.project.audioModel.getEffects().length - 1
    const hasPreset = vstEditor.presetEditor.getEffectPreset(name, presetId).isOk()
    vstEditor.applySettings(index, {
      ...entry,
      presetId: hasPreset ? presetId : vstEditor.presetEditor.getDefaultPresetId(name),
    })
    vstEditor.setEffectEnabled(index, entry.enabled ?? true)
    if (isLoadedPlugin) vstEditor.offerWindow(index)
  }

  /** Chains of older versions can hold an effect that is gone, and keep in a parameter whether an effect is on. */
  upgradeEffectChainIfNecessary(id: string): void {
    const chain = this.read(id)
    if (!chain) return
    const remaining = chain.effects.filter(({ name }) => name !== deprecatedKlevgrandNoiseRemoverEffectName)
    const isOld = remaining[0]?.enabled === undefined
    if (remaining.length === 0) this.deleteEffectChain(id)
    else if (isOld) this.write(id, { ...chain, effects: remaining.map(withEnabledFlag) })
    else if (remaining.length < chain.effects.length) this.write(id, { ...chain, effects: remaining })
  }

  private get store() {
    return getEffectStore(StaticSettings.vstEffectChainStoreFileName)
  }

  private readAll() {
    return takeGoodParts<Record<string, EffectChain>>(this.store.getAllValues(), { [anyKey]: example }) ?? {}
  }

  private read(id: string) {
    return takeGoodParts<EffectChain>(this.store.get(id), example)
  }

  private write(id: string, chain: EffectChain): void {
    this.store.set(id, chain)
  }
}

function withEnabledFlag(entry: EffectChainEntry): EffectChainEntry {
  const [parameter, offText, onText] =
    entry.name === effects.dfnNoiseRemoval ? ['Bypass', 'on', 'off'] : ['On/Off', 'Off', 'On']
  if (entry.parameters[parameter] !== offText) return { ...entry, enabled: true }
  return { ...entry, parameters: { ...entry.parameters, [parameter]: onText }, enabled: false }
}
