import { isFenraVST, ObservedStatus, ReportedStatus } from '../effects'
import type { PluginState } from '../Fenra'
import * as chain from './effectChain'
import { parametersOf } from './effectParameters'
import type { ProjectState } from './ProjectState'
import { ProjectWithHistory } from './ProjectWithHistory'

/** Adds the chain of effects, which is only data here. */
export abstract class ProjectWithEffects extends ProjectWithHistory {
  protected readonly withPlugins: boolean

  constructor(editRate: number, state: ProjectState, withPlugins: boolean) {
    super(editRate, state)
    this.withPlugins = withPlugins
  }

  getEffects(): string[] {
    return this.timeline.effects.map(effect => effect.id)
  }

  addEffect(effectId: string, sandboxed: boolean): void {
    this.changeEffects(chain.addEffect(this.timeline.effects, effectId, sandboxed, this.withPlugins))
  }

  removeEffect(index: number): void {
    this.changeEffects(chain.removeEffect(this.timeline.effects, index))
  }

  reorderEffect(from: number, to: number): void {
    this.changeEffects(chain.moveEffect(this.timeline.effects, from, to))
  }

  isEffectEnabled(index: number): boolean {
    return this.effectAt(index).enabled
  }

  enableEffect(index: number, enabled: boolean): void {
    if (this.effectAt(index).enabled === enabled) return
    this.changeEffects(chain.changeEffect(this.timeline.effects, index, { enabled }))
  }

  getEffectParameterNames(index: number): string[] {
    return parametersOf(this.effectAt(index).id).map(parameter => parameter.name)
  }

  getEffectParameterValue(index: number, name: string): number {
    return chain.parameterValue(this.timeline.effects, index, name)
  }

  setEffectParameterValue(index: number, name: string, value: number): void {
    this.changeEffects(chain.setParameter(this.timeline.effects, index, name, value))
  }

  hasParameterValueConverter(index: number, name: string): boolean {
    return chain.findParameter(this.timeline.effects, index, name) !== undefined
  }

  /** A text that says nothing to the parameter gives the value that it has. */
  convertStringToNormalizedValue(index: number, name: string, text: string): number {
    const value = chain.findParameter(this.timeline.effects, index, name)?.fromText(text)
    return value ?? this.getEffectParameterValue(index, name)
  }

  convertNormalizedToStringValue(index: number, name: string, value: number): string {
    return chain.findParameter(this.timeline.effects, index, name)?.toText(value) ?? String(value)
  }

  getParameterValueStepCount(index: number, name: string): number {
    return chain.findParameter(this.timeline.effects, index, name)?.stepCount ?? 0
  }

  setEffectMetaDataValue(index: number, key: string, value: string): void {
    const { metadata } = this.effectAt(index)
    if (metadata.get(key) === value) return
    const changed = { metadata: new Map(metadata).set(key, value) }
    this.changeEffects(chain.changeEffect(this.timeline.effects, index, changed))
  }

  getEffectMetaDataValue(index: number, key: string): string {
    return this.effectAt(index).metadata.get(key) ?? ''
  }

  setEffectState(index: number, state: string): void {
    if (this.effectAt(index).state === state) return
    this.changeEffects(chain.changeEffect(this.timeline.effects, index, { state }))
  }

  getEffectState(index: number): string {
    return this.effectAt(index).state
  }

  getEffectPath(effectId: string): string {
    return this.timeline.effects.find(effect => effect.id === effectId)?.path ?? ''
  }

  toggleGUIShown(index: number): void {
    throw new Error(`"${this.effectAt(index).id}" has no window that could be shown`)
  }

  getVSTs(): string[] {
    return []
  }

  async registerVST(path: string, _id: string, _sandboxed: boolean): Promise<void> {
    throw new Error(`The plug-in "${path}" can't be loaded: plug-ins can't be run yet.`)
  }

  getVSTCurrentState(index: number): PluginState {
    return isFenraVST(this.effectAt(index).id)
      ? {
          observedStatus: ObservedStatus.OnlineActive,
          reportedStatus: ReportedStatus.Active,
          revisionNumber: 0,
        }
      : {
          observedStatus: ObservedStatus.OfflineMissing,
          reportedStatus: ReportedStatus.Uninitialized,
          revisionNumber: 0,
        }
  }

  /** No plug-in runs yet, so no state changes by itself. */
  setVstCurrentStateCallback(_callback: ((index: number, state: PluginState) => void) | null): void {}

  private changeEffects(effects: chain.EffectChain): void {
    if (effects !== this.timeline.effects) this.change({ ...this.timeline, effects })
  }

  private effectAt(index: number) {
    return chain.effectAt(this.timeline.effects, index)
  }
}
