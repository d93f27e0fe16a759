/*
 * Builds a constant table from effect id to pictures and accent colours, plus one entry for
 * plug-ins. `satisfies` checks the table against `EffectTable` yet keeps the exact type of each
 * entry, so `Custom` can have a single `main` colour where the others have `start` and `end`.
 */
import { type EffectTable, effects } from '../../engine/effects'
import { createEffectPictures, type EffectPictures } from './effectPictures'

interface EffectConstants extends EffectPictures {
  /** Of the effect's controls. */
  accentColors: { start: string; end: string }
}

/**
 * The same two colours go into the pictures and the controls, so the two can't drift apart.
 */
function describe(motif: Parameters<typeof createEffectPictures>[0], start: string, end: string) {
  return { ...createEffectPictures(motif, start, end), accentColors: { start, end } }
}

/**
 * This and the next two are each used by two effects, which share one object: a change here shows
 * on both.
 */
const noiseReduction = describe('noiseReduction', '#E3374F', '#E33787')
const leveler = describe('compressor', '#FF822E', '#FFC82E')
const equalizer = describe('equalizer', '#16A0E0', '#16E0DD')

/** How the effects look. Their texts are in `effectTexts`. */
export const effectConstants = {
  [effects.noiseRemover]: noiseReduction,
  [effects.dfnNoiseRemoval]: noiseReduction,
  [effects.deEsser]: describe('deEsser', '#7BD119', '#B8D119'),
  [effects.voiceLeveler]: leveler,
  [effects.fenraVoiceLeveler]: leveler,
  [effects.reverbRemover]: describe('removeReverb', '#1DE48B', '#1DE448'),
  [effects.plosiveRemover]: describe('removePlosives', '#E11B87', '#E11BCA'),
  [effects.deClipper]: describe('deClipper', '#E10B0B', '#E2460F'),
  [effects.voiceEQ]: equalizer,
  [effects.fenraEQ]: equalizer,
  /** Every plug-in of the user's. */
  Custom: { ...createEffectPictures('custom', '#1DE448', '#1DE448'), accentColors: { main: '#1DE448' } },
} satisfies EffectTable<EffectConstants> & { Custom: EffectPictures & { accentColors: { main: string } } }
