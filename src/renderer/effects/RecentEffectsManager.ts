import { err, ok, type Result } from 'neverthrow'
import { StaticSettings } from '../foundation/system/persistentStore'
import { generateId } from '../foundation/values/ids'
import { takeGoodParts } from '../foundation/values/takeGoodParts'
import { getEffectStore } from './effectStores'
import { generateVstIcon } from './vstIcon'

export const MAX_RECENT_EFFECTS = 50

/** A plug-in file that the user added. */
export interface RecentEffect {
  id: string
  /** The effect's id in chains of effects. */
  name: string
  vstPath: string
  /** What the engine knows the file by. */
  vstId: string
  /** When it was added last. */
  timestamp: number
  /** A picture as a data address, made once. */
  iconData: string
}

const key = 'recentEffects'

/** The plug-ins that the user added last, each file once. All projects share them. */
export class RecentEffectsManager {
  addRecentEffect(name: string, vstPath: string, vstId: string): void {
    const effects = this.read()
    const known = effects.find(effect => effect.vstPath === vstPath)
    const { id, iconData } = known ?? { id: generateId(), iconData: generateVstIcon({ name }) }
    const added = { id, name, vstPath, vstId, timestamp: Date.now(), iconData }
    this.write([added, ...effects.filter(effect => effect !== known)].slice(0, MAX_RECENT_EFFECTS))
  }

  /** The newest first. */
  getRecentEffects(): RecentEffect[] {
    return this.read().toSorted((a, b) => b.timestamp - a.timestamp)
  }

  removeRecentEffect(vstPath: string): void {
    this.write(this.read().filter(effect => effect.vstPath !== vstPath))
  }

  findRecentEffectByVstId(vstId: string): Result<RecentEffect, string> {
    const effect = this.read().find(effect => effect.vstId === vstId)
    return effect ? ok(effect) : err(`Recent effect with VST ID ${vstId} not found`)
  }

  private get store() {
    return getEffectStore(StaticSettings.recentEffectsStoreFileName)
  }

  private read(): readonly RecentEffect[] {
    const examples = { recentEffects: [{ name: '', vstPath: '' }] }
    return (
      takeGoodParts<{ recentEffects: RecentEffect[] }>(this.store.get(key), examples)?.recentEffects ?? []
    )
  }

  private write(recentEffects: readonly RecentEffect[]): void {
    this.store.set(key, { recentEffects })
  }
}
