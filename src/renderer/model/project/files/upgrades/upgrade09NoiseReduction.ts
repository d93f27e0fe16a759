import { deprecatedKlevgrandNoiseRemoverEffectName, effects } from '../../../../../engine/effects'
import type { VerboloProject } from '../../VerboloProject'

/** Another noise remover takes the place of one that is no longer offered. */
export function replaceKlevgrandNoiseReductionWithAccusonous({ vstEditor }: VerboloProject): void {
  const index = vstEditor.getEffects().indexOf(deprecatedKlevgrandNoiseRemoverEffectName)
  if (index === -1) return
  vstEditor.removeEffect(index)
  const isNew = vstEditor.addEffect(effects.noiseRemover)
  if (isNew) vstEditor.reorderEffects(vstEditor.getEffects().length - 1, index)
}
