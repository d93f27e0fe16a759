import { effectParameters as names, parameterStringValues as texts } from '../effects'
import type { Effect } from '../project/effects/Effect'
import { parametersOf } from '../project/effects/effectParameters'

/** All parameters of an effect by name, as the texts that presets hold. */
export type EffectValues = Readonly<Record<string, string>>

/** An effect that is on, as plain data. */
export interface PlannedEffect {
  readonly id: string
  readonly values: EffectValues
}

export function planEffects(effects: readonly Effect[]): PlannedEffect[] {
  return effects
    .filter(effect => effect.enabled)
    .map(effect => ({ id: effect.id, values: valuesOf(effect) }))
    .filter(({ values }) => values[names.onOff] !== texts.off && values[names.bypass] !== 'on')
}

/** Whether the blocks that run for one list can go on for the other. */
export function isSameChain(one: readonly PlannedEffect[], other: readonly PlannedEffect[]): boolean {
  return one.length === other.length && one.every(({ id }, index) => id === other[index].id)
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
