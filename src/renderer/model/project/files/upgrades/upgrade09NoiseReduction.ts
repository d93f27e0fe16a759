import { deprecatedKlevgrandNoiseRemoverEffectName, effects } from '../../../../../engine/effects'
import type { VerboloProject } from '../../VerboloProject'
import { upgradePlugIns } from './upgradePlugIns'

/** Another noise remover takes the place of one that is no longer offered. */
export async function replaceKlevgrandNoiseReductionWithAccusonous(project: VerboloProject): Promise<void> {
  const { audioModel } = project
  const index = audioModel.getEffects().indexOf(deprecatedKlevgrandNoiseRemoverEffectName)
  if (index === -1) return
  audioModel.removeEffect(index)
  const { addEffect = async () => audioModel.addEffect(effects.noiseRemover) } = upgradePlugIns
  const isNew = await addEffect(project, effects.noiseRemover)
  if (isNew) audioModel.reorderEffect(audioModel.getEffects().length - 1, index)
}
