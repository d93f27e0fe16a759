import { type EffectTable, effects, entryOf } from '../effects'
import { DeClipper } from './DeClipper'
import { DeEsser } from './DeEsser'
import { Equalizer } from './Equalizer'
import { Leveler } from './Leveler'
import { NeuralDenoiser } from './NeuralDenoiser'
import { NoiseRemover } from './NoiseRemover'
import { OutputStage } from './OutputStage'
import { PlosiveRemover } from './PlosiveRemover'
import { ReverbRemover } from './ReverbRemover'
import type { OpenBlock, SoundBlock, StepFormat } from './SoundBlock'

const blocks: EffectTable<new (format: StepFormat) => SoundBlock> = {
  [effects.noiseRemover]: NoiseRemover,
  [effects.dfnNoiseRemoval]: NeuralDenoiser,
  [effects.deEsser]: DeEsser,
  [effects.voiceLeveler]: Leveler,
  [effects.fenraVoiceLeveler]: Leveler,
  [effects.reverbRemover]: ReverbRemover,
  [effects.plosiveRemover]: PlosiveRemover,
  [effects.deClipper]: DeClipper,
  [effects.voiceEQ]: Equalizer,
  [effects.fenraEQ]: Equalizer,
}

/** Null for a plug-in that the user added. It brings megabytes of weights along: the page must not import it. */
export const openBuiltInEffect: OpenBlock = ({ id }, format) => {
  const Block = entryOf(blocks, id)
  return Block ? new OutputStage(new Block(format), format) : null
}
