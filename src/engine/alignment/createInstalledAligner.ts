import type { AlignedWord, Aligner } from '../Fenra'
import type { Ffmpeg } from '../node/Ffmpeg'
import { alignSegments } from './alignSegments'
import { ForcedAligner } from './ForcedAligner'
import { openInstalledModel } from './model/ModelFiles'
import { readSpeech } from './sound/readSpeech'

/** The engine's aligner, over the eight files of a model that the application has installed. */
export const createInstalledAligner = (ffmpeg: Ffmpeg, modelFiles: readonly string[]): Aligner => ({
  async getAlignedWords(wavPath, segments, signal) {
    const { files, language } = await openInstalledModel(modelFiles)
    const aligner = new ForcedAligner(files)
    try {
      const sound = readSpeech(ffmpeg, wavPath, signal)
      const aligned: AlignedWord[][] = []
      for await (const words of alignSegments(aligner, sound, segments, language, signal)) aligned.push(words)
      return aligned.flat()
    } finally {
      aligner.dispose()
    }
  },
})
