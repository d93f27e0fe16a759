import type { AlignedWord, Aligner } from '../Fenra'
import type { Ffmpeg } from '../node/Ffmpeg'
import type { Seconds } from '../times'
import { alignSegments } from './alignSegments'
import { ForcedAligner } from './ForcedAligner'
import { openInstalledModel } from './model/ModelFiles'
import { readSpeech } from './sound/readSpeech'
import { SURROUNDING_SECONDS } from './sound/SpeechSound'

/** The engine's aligner, over the eight files of a model that the application has installed. */
export const createInstalledAligner = (ffmpeg: Ffmpeg, modelFiles: readonly string[]): Aligner => ({
  async getAlignedWords(wavPath, segments, signal) {
    const { files, language } = await openInstalledModel(modelFiles)
    const aligner = new ForcedAligner(files)
    try {
      // A long sound may be aligned chunk by chunk, and each would wait until all before it is decoded.
      const skipped = Math.max(0, Math.floor((segments[0]?.start ?? 0) - SURROUNDING_SECONDS))
      const sound = readSpeech(ffmpeg, wavPath, signal, skipped)
      const aligned: AlignedWord[][] = []
      for await (const words of alignSegments(aligner, sound, move(segments, -skipped), language, signal))
        aligned.push(words)
      return move(aligned.flat(), skipped)
    } finally {
      aligner.dispose()
    }
  },
})

const move = (spans: readonly AlignedWord[], seconds: Seconds) =>
  spans.map(({ text, start, end }) => ({ text, start: start + seconds, end: end + seconds }))
