import { err, ok, type Result } from 'neverthrow'
import { vstPrefix } from '../../../../engine/effects'
import type { EffectPreset, ParameterTexts } from '../../../effects/effectPresets'
import { isVSTEffect, isVSTMissing } from '../../../effects/pluginHealth'
import { type RecentEffect, RecentEffectsManager } from '../../../effects/RecentEffectsManager'
import { VstPresetEditor } from '../../../effects/VstPresetEditor'
import { showErrorDialog } from '../../../foundation/dialogs/nativeDialogs'
import { getFileNameWithoutExtension } from '../../../foundation/system/files'
import { getErrorFromUnknown } from '../../../foundation/tasks/errors'
import { strings } from '../../../resources/strings'
import type { UpdatableProject } from '../edits/EditedProject'
import { EffectChains, type EffectSettings } from './EffectChains'
import { type PluginProject, PluginStates } from './PluginStates'

interface PluginSetup {
  /** Empty for one that has never told its own. */
  state: string
  presetId: string
  isEnabled: boolean
}

const CURRENT_PRESET = 'currentPreset'

interface EffectProject extends UpdatableProject, PluginProject {
  readonly isDisposed: boolean
  startUpdate(): void
  endUpdate(updateRenderingData: boolean): boolean
}

/**
 * Changes the effects that a project plays through. Each is addressed by its place in the chain; its parameters have
 * their values as texts here. The engine keeps and saves them all.
 */
export class VstEditor {
  readonly presetEditor = new VstPresetEditor()
  readonly recentEffectsManager = new RecentEffectsManager()
  readonly effectChains: EffectChains
  readonly pluginStates: PluginStates
  private readonly project: EffectProject

  constructor(project: EffectProject) {
    this.project = project
    this.effectChains = new EffectChains(project, this)
    this.pluginStates = new PluginStates(project)
  }

  private get audioModel() {
    return this.project.audioModel
  }

  // --- The chain

  getEffects(): string[] {
    return this.audioModel.getEffects()
  }

  isEffectEnabled(index: number): boolean {
    return this.audioModel.isEffectEnabled(index)
  }

  /**
   * Adds an effect at the end, with the given settings or its default preset. False when the chain has it already;
   * only sandboxed plug-ins may repeat.
   */
  addEffect(effectId: string, settings?: EffectSettings, sandboxed = !!settings?.vstPath): boolean {
    return this.project.update(() => {
      if (!this.audioModel.addEffect(effectId, sandboxed)) return false
      const index = this.getEffects().length - 1
      if (settings) this.applySettings(index, settings)
      else this.applyDefaultPreset(index, effectId)
      return true
    })
  }

  private applyDefaultPreset(index: number, effectId: string): void {
    const presetId = this.presetEditor.getDefaultPresetId(effectId)
    if (!presetId) return
    this.presetEditor.getEffectPreset(effectId, presetId).match(
      preset => this.applyPreset(index, preset),
      error => console.warn(`Failed to get preset: ${error}`),
    )
  }

  removeEffect(index: number): void {
    const remove = () => {
      this.pluginStates.remove(index)
      this.audioModel.removeEffect(index)
    }
    this.project.update(remove, true, false)
  }

  removeAllEffects(): void {
    const removeAll = () => {
      while (this.getEffects().length > 0) this.removeEffect(0)
    }
    this.project.update(removeAll, true, false)
  }

  reorderEffects(fromIndex: number, toIndex: number): void {
    this.project.update(() => {
      this.pluginStates.reorder(fromIndex, toIndex)
      this.audioModel.reorderEffect(fromIndex, toIndex)
    })
  }

  setEffectEnabled(index: number, enabled: boolean): void {
    this.project.update(() => this.audioModel.setEffectEnabled(index, enabled))
  }

  // --- Parameters

  getEffectParameterNames(index: number): string[] {
    return this.audioModel.getEffectParameterNames(index)
  }

  getEffectParameterValue(index: number, name: string): string {
    return this.convertNormalizedToStringValue(
      index,
      name,
      this.audioModel.getEffectParameterValue(index, name),
    )
  }

  getEffectParameterValues(index: number): ParameterTexts {
    const names = this.getEffectParameterNames(index)
    return Object.fromEntries(names.map(name => [name, this.getEffectParameterValue(index, name)]))
  }

  convertNormalizedToStringValue(index: number, name: string, value: number): string {
    return this.audioModel.convertNormalizedToStringValue(index, name, value)
  }

  convertStringToNormalizedValue(index: number, name: string, text: string): number {
    return this.audioModel.convertStringToNormalizedValue(index, name, text)
  }

  setEffectParameterValue(index: number, name: string, value: string | number, addToUndoStack = true): void {
    this.project.update(
      () => this.setEffectParameterValueNoUpdate(index, name, String(value)),
      addToUndoStack,
      false,
    )
  }

  /** For a caller with an open batch of changes. */
  setEffectParameterValueNoUpdate(index: number, name: string, text: string): void {
    const value = this.convertStringToNormalizedValue(index, name, text)
    this.audioModel.setEffectParameterValue(index, name, value)
  }

  /** Back to what the effect's current preset says. */
  resetParameter(index: number, effectId: string, name: string): void {
    const presetId = this.getPresetIdForEffect(index)
    const value = this.presetEditor.getPresetParameterValue(effectId, presetId, name)
    if (value.isErr()) console.warn(value.error)
    else if (value.value !== undefined) this.setEffectParameterValue(index, name, value.value)
  }

  /** For a series of changes, such as a drag: they become one undo step. */
  startUpdate(): void {
    this.project.startUpdate()
  }

  endUpdate(updateRenderingData = true): void {
    this.project.endUpdate(updateRenderingData)
  }

  // --- Presets

  /** The preset that the effect was set to last; empty for none. */
  getPresetIdForEffect(index: number): string {
    return this.audioModel.getEffectMetaData(index, CURRENT_PRESET)
  }

  /** Leaves the parameters as they are. */
  setPresetIdForEffect(index: number, presetId: string): void {
    this.project.update(() => this.audioModel.setEffectMetaData(index, CURRENT_PRESET, presetId), true, false)
  }

  /** The id can also be a recent plug-in's: it takes the place of the plug-in there. */
  async setEffectPresets(index: number, effectId: string, presetId: string): Promise<void> {
    const preset = this.findPreset(effectId, presetId)
    if (preset.isOk()) this.project.update(() => this.applyPreset(index, preset.value))
    else if (isVSTEffect(effectId) && this.recentEffectsManager.findRecentEffectByVstId(presetId).isOk()) {
      await this.replaceEffectWithRecentEffect(index, presetId)
    } else console.warn(preset.error)
  }

  private findPreset(effectId: string, presetId: string): Result<EffectPreset, string> {
    const own = this.presetEditor.getEffectPreset(effectId, presetId)
    if (own.isOk() || !isVSTEffect(effectId)) return own
    return this.presetEditor
      .findPresetById(presetId)
      .andThen(({ preset }) =>
        preset.vstPath ? ok(preset) : err(`Preset ${presetId} not found or not a custom effect preset`),
      )
  }

  private applyPreset(index: number, { id, values, vst3MemoryString }: EffectPreset): void {
    this.applySettings(index, { parameters: values, presetId: id, vst3MemoryString })
  }

  /** For a caller with an open batch of changes. */
  applySettings(index: number, { parameters, presetId, vst3MemoryString }: EffectSettings): void {
    if (vst3MemoryString && isVSTEffect(this.getEffects()[index])) {
      this.audioModel.setVST3MemoryString(index, vst3MemoryString)
    } else {
      // Older settings can name parameters that are gone.
      const names = this.getEffectParameterNames(index)
      for (const [name, value] of Object.entries(parameters)) {
        if (value && names.includes(name)) this.setEffectParameterValueNoUpdate(index, name, value)
      }
    }
    this.audioModel.setEffectMetaData(index, CURRENT_PRESET, presetId)
  }

  // --- Plug-ins

  /** Their ids, without the prefix that the effects have. */
  getVSTs(): string[] {
    return this.audioModel.getVSTs()
  }

  getVstPathForEffect(effectId: string): string {
    return this.audioModel.getPathForVSTEffect(effectId)
  }

  getVST3MemoryString(index: number): string {
    return this.audioModel.getVST3MemoryString(index)
  }

  setVST3MemoryString(index: number, state: string): void {
    this.project.update(() => this.audioModel.setVST3MemoryString(index, state), true, false)
  }

  /** Opens or closes the plug-in's own window. Tells the user why it failed. */
  async toggleGUIShown(index: number): Promise<void> {
    const name = this.getEffects()[index].slice(vstPrefix.length)
    try {
      await this.audioModel.toggleGUIShown(index)
    } catch (error) {
      await showErrorDialog(strings.customEffect.windowFailed(name, getErrorFromUnknown(error).message))
    }
  }

  /** Nobody has asked for it, and a plug-in without a window works all the same. */
  offerWindow(index: number): void {
    this.audioModel.toggleGUIShown(index).catch(error => console.info('A plug-in shows no window:', error))
  }

  /** Adds a plug-in from its file, at the end or in place of another effect. Tells the user why it failed. */
  async registerCustomEffect(vstPath: string, vstId = '', indexToReplace = -1): Promise<boolean> {
    const id = vstId || getFileNameWithoutExtension(vstPath)
    const effectId = vstPrefix + id
    const replaced = this.getEffects()[indexToReplace]
    const missing = this.isMissing(indexToReplace) ? this.captureSetup(indexToReplace) : null
    if (!(await this.loadPlugin(vstPath, id))) return false
    // Under another name, it may be the same plug-in or quite a different one.
    const isBack =
      missing && (replaced === effectId || (await this.audioModel.takesVSTState(vstPath, missing.state)))
    if (this.project.isDisposed) return false
    // That place may hold another effect by now.
    const isReplacing = replaced !== undefined && this.getEffects()[indexToReplace] === replaced
    const add = () => {
      this.addEffect(effectId, undefined, true)
      const index = isReplacing ? this.moveLastTo(indexToReplace) : this.getEffects().length - 1
      if (isBack) this.restoreSetup(index, missing)
      this.offerWindow(index)
    }
    this.project.update(add, true, false)
    return true
  }

  /**
   * Has the engine try a plug-in's file, and remembers it as recent. This can take a minute, so call it before a batch
   * of changes. False when it failed, which the user is told, or when the project was closed meanwhile.
   */
  async loadPlugin(vstPath: string, id: string): Promise<boolean> {
    try {
      await this.audioModel.registerVST(vstPath, id)
      if (this.project.isDisposed) return false
      this.recentEffectsManager.addRecentEffect(vstPrefix + id, vstPath, id)
      return true
    } catch (error) {
      console.error('Failed to register VST:', error)
      void showErrorDialog(getErrorFromUnknown(error).message || 'Failed to register VST plugin')
      return false
    }
  }

  private isMissing(index: number): boolean {
    const effectId = this.getEffects()[index] ?? ''
    return isVSTEffect(effectId) && isVSTMissing(this.audioModel.getVstCurrentState(index))
  }

  /** Who locates or reloads a plug-in wants it back as it was set. */
  private captureSetup(index: number, state = this.getVST3MemoryString(index)): PluginSetup {
    return { state, presetId: this.getPresetIdForEffect(index), isEnabled: this.isEffectEnabled(index) }
  }

  /** For a caller with an open batch of changes. */
  private restoreSetup(index: number, { state, presetId, isEnabled }: PluginSetup): void {
    if (state) this.applySettings(index, { parameters: {}, presetId, vst3MemoryString: state })
    this.audioModel.setEffectEnabled(index, isEnabled)
  }

  /** The effect that was there goes. */
  private moveLastTo(index: number): number {
    this.removeEffect(index)
    this.reorderEffects(this.getEffects().length - 1, index)
    return index
  }

  async replaceEffectWithRecentEffect(index: number, vstId: string): Promise<boolean> {
    const recent = this.recentEffectsManager.findRecentEffectByVstId(vstId)
    if (recent.isOk()) return this.registerCustomEffect(recent.value.vstPath, vstId, index)
    console.warn(recent.error)
    return false
  }

  /** Starts a crashed plug-in anew, with what it was when it last ran well. */
  reloadEffect(index: number): void {
    const effectId = this.getEffects()[index]
    if (effectId === undefined) {
      console.warn(`[reloadEffect] Invalid effect index: ${index}`)
      return
    }
    const setup = this.captureSetup(index, this.pluginStates.getLastHealthyState(index) || undefined)
    this.project.update(() => {
      this.addEffect(effectId, undefined, true)
      this.moveLastTo(index)
      this.restoreSetup(index, setup)
    })
    this.offerWindow(index)
  }

  getRecentEffects(): RecentEffect[] {
    return this.recentEffectsManager.getRecentEffects()
  }

  removeRecentEffect(vstId: string): void {
    const recent = this.recentEffectsManager.findRecentEffectByVstId(vstId)
    if (recent.isOk()) this.recentEffectsManager.removeRecentEffect(recent.value.vstPath)
  }
}
