import { effects } from '../../engine/effects'
import type { PluginState } from '../../engine/Fenra'
import { isVSTEffect } from '../effects/pluginHealth'
import type { VerboloProject } from '../model/project/VerboloProject'
import { hasSameContent } from '../model/transcript/hasSameContent'

/** What the project store holds of the effects. */
export interface EffectState {
  /** -1 for none; one behind the last while a new one is being chosen. */
  selectedEffectIndex: number
  selectedEffect: string | null
  appliedEffects: readonly string[]
  /** The registered plug-ins, without their prefix. */
  availableVSTs: readonly string[]
  effectEnableState: readonly boolean[]
  /** Of the selected effect, when that is a built-in one. */
  currentEffectValues: Readonly<Record<string, string>>
  /** Of the plug-ins, by their place in the chain. */
  customEffectStates: Readonly<Record<number, PluginState>>
}

export const noEffects: EffectState = {
  selectedEffectIndex: -1,
  selectedEffect: null,
  appliedEffects: [],
  availableVSTs: [],
  effectEnableState: [],
  currentEffectValues: {},
  customEffectStates: {},
}

const builtInEffects: readonly string[] = Object.values(effects)

/** What is as it was keeps its identity, so that an edit of words doesn't draw the effects again. */
export function loadVstState(
  { vstEditor, audioModel }: VerboloProject,
  chosenIndex: number,
  previous: EffectState,
): EffectState {
  const keep = <Value>(value: Value, old: Value) => (hasSameContent(value, old) ? old : value)
  const applied = vstEditor.getEffects()
  // The place of the next effect moves up with the chain's end. Half-way through a change, others may still come.
  const lastIndex = audioModel.batchUpdateInProgress ? chosenIndex : applied.length
  const selectedEffectIndex = Math.min(chosenIndex, lastIndex)
  const selectedEffect = applied[selectedEffectIndex] ?? null
  const values = builtInEffects.includes(selectedEffect)
    ? vstEditor.getEffectParameterValues(selectedEffectIndex)
    : {}
  const enabled = applied.map((_, index) => vstEditor.isEffectEnabled(index))
  const pluginStates = applied.flatMap((id, index) =>
    isVSTEffect(id) ? [[index, audioModel.getVstCurrentState(index)]] : [],
  )
  return {
    selectedEffectIndex,
    selectedEffect,
    appliedEffects: keep<readonly string[]>(applied, previous.appliedEffects),
    availableVSTs: keep<readonly string[]>(vstEditor.getVSTs(), previous.availableVSTs),
    effectEnableState: keep<readonly boolean[]>(enabled, previous.effectEnableState),
    currentEffectValues: keep(values, previous.currentEffectValues),
    customEffectStates: keep(Object.fromEntries(pluginStates), previous.customEffectStates),
  }
}
