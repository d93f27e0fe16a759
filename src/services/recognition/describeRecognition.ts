import { availableParallelism } from 'node:os'
import { SEARCH_COUNT } from '../../engine/alignment/ForcedAligner'
import { baseLanguageOf } from '../../engine/alignment/pronunciation/Pronouncer'
import type { InstalledRecognition } from '../../protocols/installedModels'
import {
  findAcousticModel,
  findRoughRecognizer,
  findWhisper,
  getDefaultWhisper,
} from '../models/installedModels'
import { ROUGH_WIDTH } from './recognizers/RoughRecognizer'

// In seconds for each second of sound.
/** Encoding the sound for us and decoding it, which one core does alone. */
const HANDING_OVER = 0.005
const ALIGNING_ON_ONE_CORE = 0.03
const ROUGH_ON_ONE_CORE = 0.2
/** An estimate for the default models. They gain little from more than four cores. */
const WHISPER_ON_ONE_CORE = 0.25
const LARGE_WHISPER_ON_ONE_CORE = 0.75

export function describeRecognition(languageCode = 'en'): InstalledRecognition {
  const whisper = findWhisper(baseLanguageOf(languageCode))
  const aligning = ALIGNING_ON_ONE_CORE / SEARCH_COUNT
  const describe = (recognizer: InstalledRecognition['recognizer'], recognizing: number) => ({
    recognizer,
    processingFactors: {
      transcription: HANDING_OVER + recognizing + aligning,
      postProcessing: HANDING_OVER + aligning,
    },
  })
  if (!findAcousticModel()) return describe('none', 0)
  if (whisper) {
    const isLarge = whisper === getDefaultWhisper('other')?.folder
    const onOneCore = isLarge ? LARGE_WHISPER_ON_ONE_CORE : WHISPER_ON_ONE_CORE
    return describe('good', onOneCore / Math.min(4, availableParallelism()))
  }
  return findRoughRecognizer() ? describe('rough', ROUGH_ON_ONE_CORE / ROUGH_WIDTH) : describe('none', 0)
}
