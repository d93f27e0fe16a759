import { isFenraVST, vstPrefix } from '../effects'
import type { Effect } from './Effect'
import { type EffectParameter, parametersOf } from './effectParameters'

/** Changes of the chain of effects. Each takes a chain and gives the next one. */
export type EffectChain = readonly Effect[]

export function addEffect(
  chain: EffectChain,
  id: string,
  sandboxed: boolean,
  withPlugins: boolean,
): EffectChain {
  if (!isFenraVST(id)) {
    if (!id.startsWith(vstPrefix)) throw new Error(`There is no effect named "${id}"`)
    if (!withPlugins) throw new Error(`This project takes no plug-ins, so "${id}" can't be added`)
  }
  if (!sandboxed && chain.some(effect => effect.id === id)) {
    throw new Error(`The effect "${id}" is in the chain already`)
  }
  const effect: Effect = {
    id,
    enabled: true,
    parameters: new Map(),
    metadata: new Map(),
    state: '',
    sandboxed,
    path: '',
  }
  return [...chain, effect]
}

export function removeEffect(chain: EffectChain, index: number): EffectChain {
  effectAt(chain, index)
  return chain.toSpliced(index, 1)
}

export function moveEffect(chain: EffectChain, from: number, to: number): EffectChain {
  const moved = effectAt(chain, from)
  effectAt(chain, to)
  return from === to ? chain : chain.toSpliced(from, 1).toSpliced(to, 0, moved)
}

export function changeEffect(chain: EffectChain, index: number, change: Partial<Effect>): EffectChain {
  return chain.with(index, { ...effectAt(chain, index), ...change })
}

export function setParameter(chain: EffectChain, index: number, name: string, value: number): EffectChain {
  const { parameters } = effectAt(chain, index)
  if (!Number.isFinite(value)) throw new RangeError(`Not a value for "${name}": ${value}`)
  const normalized = Math.min(1, Math.max(0, value))
  if (parameters.get(name) === normalized) return chain
  return changeEffect(chain, index, { parameters: new Map(parameters).set(name, normalized) })
}

/** NaN for a parameter that the effect doesn't have: it equals no value that somebody may test for. */
export function parameterValue(chain: EffectChain, index: number, name: string): number {
  const { parameters } = effectAt(chain, index)
  return parameters.get(name) ?? findParameter(chain, index, name)?.initialValue ?? Number.NaN
}

export function findParameter(chain: EffectChain, index: number, name: string): EffectParameter | undefined {
  return parametersOf(effectAt(chain, index).id).find(parameter => parameter.name === name)
}

export function effectAt(chain: EffectChain, index: number): Effect {
  const effect = chain[index]
  if (!effect) throw new RangeError(`There is no effect ${index} in a chain of ${chain.length}`)
  return effect
}
