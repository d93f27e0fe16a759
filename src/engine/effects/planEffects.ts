import { isFenraVST, effectParameters as names, parameterStringValues as texts } from '../effects'
import type { PluginInstance } from '../plugins/PluginHost'
import type { Effect } from '../project/effects/Effect'
import { parametersOf } from '../project/effects/effectParameters'

/** All parameters of an effect by name, as the texts that presets hold. */
export type EffectValues = Readonly<Record<string, string>>

/** An effect that is on, as plain data. */
export interface PlannedEffect {
  readonly id: string
  readonly values: EffectValues
  /** Only for a plug-in that the user added. */
  readonly plugin?: PlannedPlugin
}

interface PlannedPlugin extends PluginInstance {
  /** Of the instance that runs for the player; null while none does. */
  readonly latency: number | null
}

export function planEffects(
  effects: readonly Effect[],
  latencyOf: (key: string) => number | null,
): PlannedEffect[] {
  const pluginOf = ({ id, key, path, state }: Effect) =>
    isFenraVST(id) ? undefined : { key, path, state, latency: latencyOf(key) }
  return effects
    .filter(effect => effect.enabled)
    .map(effect => ({ id: effect.id, values: valuesOf(effect), plugin: pluginOf(effect) }))
    .filter(({ values }) => values[names.onOff] !== texts.off && values[names.bypass] !== 'on')
}

/** Whether the blocks that run for one list can go on for the other. */
export function isSameChain(one: readonly PlannedEffect[], other: readonly PlannedEffect[]): boolean {
  const isSame = ({ id, plugin }: PlannedEffect, effect: PlannedEffect) =>
    id === effect.id && plugin?.key === effect.plugin?.key && plugin?.latency === effect.plugin?.latency
  return one.length === other.length && one.every((effect, index) => isSame(effect, other[index]))
}

/** "Processing", from 0 to 1. */
export const processingOf = (values: EffectValues) => Number(values[names.processing]) / 100

export const isEnabled = (value: string | undefined) => value === texts.enabled || value === texts.on

function valuesOf({ id, parameters }: Effect): EffectValues {
  return Object.fromEntries(
    parametersOf(id).map(({ name, initialValue, toText }) => [
      name,
      toText(parameters.get(name) ?? initialValue),
    ]),
  )
}
