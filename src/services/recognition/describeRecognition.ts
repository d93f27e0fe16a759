import { availableParallelism } from 'node:os'
import { SEARCH_COUNT } from '../../engine/alignment/ForcedAligner'
import type { InstalledRecognition } from '../../protocols/installedModels'
import { findAcousticModel, findRoughRecognizer, findWhisper } from './models/installedModels'
import { ROUGH_WIDTH } from './recognizers/RoughRecognizer'

// In seconds for each second of sound.
/** Encoding the sound for us and decoding it, which one core does alone. */
const HANDING_OVER = 0.015
const ALIGNING_ON_ONE_CORE = 0.03
const ROUGH_ON_ONE_CORE = 0.2
/** An estimate for the default model. It gains little from more than four cores. */
const WHISPER_ON_ONE_CORE = 0.4

export function describeRecognition(): InstalledRecognition {
  const aligning = ALIGNING_ON_ONE_CORE / SEARCH_COUNT
  const describe = (recognizer: InstalledRecognition['recognizer'], recognizing: number) => ({
    recognizer,
    processingFactors: {
      transcription: HANDING_OVER + recognizing + aligning,
      postProcessing: HANDING_OVER + aligning,
    },
  })
  if (!findAcousticModel()) return describe('none', 0)
  if (findWhisper()) return describe('good', WHISPER_ON_ONE_CORE / Math.min(4, availableParallelism()))
  return findRoughRecognizer() ? describe('rough', ROUGH_ON_ONE_CORE / ROUGH_WIDTH) : describe('none', 0)
}
