import { effects, isFenraVST, ObservedStatus, ReportedStatus, vstPrefix } from '../../effects'
import type { PluginState } from '../../Fenra'
import type { EffectChain } from './EffectChain'

/** The programs behind the plug-ins of a chain. None can be run yet, so each shows as missing. */
export class Plugins {
  private readonly effects: EffectChain

  constructor(effects: EffectChain) {
    this.effects = effects
  }

  /** The built-in effects that have a plug-in's id are always there. */
  registeredIds(): string[] {
    return Object.values(effects)
      .filter(id => id.startsWith(vstPrefix))
      .map(id => id.slice(vstPrefix.length))
  }

  async register(path: string, _id: string, _sandboxed: boolean): Promise<void> {
    throw new Error(`The plug-in "${path}" can't be loaded: plug-ins can't be run yet.`)
  }

  pathOf(effectId: string): string {
    return this.effects.all.find(effect => effect.id === effectId)?.path ?? ''
  }

  toggleWindow(index: number): void {
    throw new Error(`"${this.effects.at(index).id}" has no window that could be shown`)
  }

  stateAt(index: number): PluginState {
    return isFenraVST(this.effects.at(index).id)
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
  setStateCallback(_callback: ((index: number, state: PluginState) => void) | null): void {}
}
