import { effectParameters, effects } from '../../../../../engine/effects'
import type { VerboloProject } from '../../VerboloProject'

/** Effects got a state of their own for being off. Before, a parameter of each said so. */
export function updateBypassToIsEnabled({ audioModel }: VerboloProject): void {
  audioModel.getEffects().forEach((effect, index) => {
    const [parameter, valueWhenOff] =
      effect === effects.dfnNoiseRemoval
        ? ([effectParameters.bypass, 1] as const)
        : ([effectParameters.onOff, 0] as const)
    if (audioModel.getEffectParameterValue(index, parameter) !== valueWhenOff) return
    audioModel.setEffectParameterValue(index, parameter, 1 - valueWhenOff)
    audioModel.setEffectEnabled(index, false)
  })
}
