import { isFenraVST, vstPrefix } from '../../effects'
import type { EditedTimeline } from '../history/EditedTimeline'
import type { Effect } from './Effect'
import { type EffectParameter, parametersOf } from './effectParameters'

/**
 * Edits the effects of a timeline, which are only data here: `src/engine/effects` gives them their sound. An effect is
 * addressed by its place.
 */
export class EffectChain {
  private readonly timeline: EditedTimeline
  private readonly withPlugins: boolean

  constructor(timeline: EditedTimeline, withPlugins: boolean) {
    this.timeline = timeline
    this.withPlugins = withPlugins
  }

  get all(): readonly Effect[] {
    return this.timeline.current.effects
  }

  at(index: number): Effect {
    const effect = this.all[index]
    if (!effect) throw new RangeError(`There is no effect ${index} in a chain of ${this.all.length}`)
    return effect
  }

  add(id: string, sandboxed: boolean, path: string): void {
    if (!isFenraVST(id)) {
      if (!id.startsWith(vstPrefix)) throw new Error(`There is no effect named "${id}"`)
      if (!this.withPlugins) throw new Error(`This project takes no plug-ins, so "${id}" can't be added`)
    }
    if (!sandboxed && this.all.some(effect => effect.id === id)) {
      throw new Error(`The effect "${id}" is in the chain already`)
    }
    const effect: Effect = {
      id,
      key: crypto.randomUUID(),
      enabled: true,
      parameters: new Map(),
      metadata: new Map(),
      state: '',
      sandboxed,
      path,
    }
    this.timeline.set('effects', [...this.all, effect])
  }

  remove(index: number): void {
    this.at(index)
    this.timeline.set('effects', this.all.toSpliced(index, 1))
  }

  move(from: number, to: number): void {
    const moved = this.at(from)
    this.at(to)
    if (from !== to) this.timeline.set('effects', this.all.toSpliced(from, 1).toSpliced(to, 0, moved))
  }

  enable(index: number, enabled: boolean): void {
    if (this.at(index).enabled !== enabled) this.change(index, { enabled })
  }

  setState(index: number, state: string): void {
    if (this.at(index).state !== state) this.change(index, { state })
  }

  /** A plug-in has changed by itself. That is no step to undo, and undoing other steps must not take it back. */
  adoptState(key: string, before: string, state: string): void {
    if (state === before) return
    this.timeline.rewrite(timeline => {
      const { effects } = timeline
      const index = effects.findIndex(effect => effect.key === key && effect.state === before)
      return index < 0
        ? timeline
        : { ...timeline, effects: effects.with(index, { ...effects[index], state }) }
    })
  }

  metadataValue(index: number, key: string): string {
    return this.at(index).metadata.get(key) ?? ''
  }

  setMetadataValue(index: number, key: string, value: string): void {
    const { metadata } = this.at(index)
    if (metadata.get(key) !== value) this.change(index, { metadata: new Map(metadata).set(key, value) })
  }

  parameterNames(index: number): string[] {
    return parametersOf(this.at(index).id).map(parameter => parameter.name)
  }

  /** NaN for a parameter that the effect doesn't have: it equals no value that somebody may test for. */
  parameterValue(index: number, name: string): number {
    return this.at(index).parameters.get(name) ?? this.findParameter(index, name)?.initialValue ?? Number.NaN
  }

  setParameterValue(index: number, name: string, value: number): void {
    const { parameters } = this.at(index)
    if (!Number.isFinite(value)) throw new RangeError(`Not a value for "${name}": ${value}`)
    const normalized = Math.min(1, Math.max(0, value))
    if (parameters.get(name) === normalized) return
    this.change(index, { parameters: new Map(parameters).set(name, normalized) })
  }

  hasConverter(index: number, name: string): boolean {
    return this.findParameter(index, name) !== undefined
  }

  /** A text that says nothing to the parameter gives the value that it has. */
  valueFromText(index: number, name: string, text: string): number {
    return this.findParameter(index, name)?.fromText(text) ?? this.parameterValue(index, name)
  }

  valueToText(index: number, name: string, value: number): string {
    return this.findParameter(index, name)?.toText(value) ?? String(value)
  }

  stepCount(index: number, name: string): number {
    return this.findParameter(index, name)?.stepCount ?? 0
  }

  private findParameter(index: number, name: string): EffectParameter | undefined {
    return parametersOf(this.at(index).id).find(parameter => parameter.name === name)
  }

  private change(index: number, change: Partial<Effect>): void {
    this.timeline.set('effects', this.all.with(index, { ...this.at(index), ...change }))
  }
}
