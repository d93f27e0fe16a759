import { WaveWriter } from '../../model/project/sound/waveFile'
import type { TtsSpeechResult } from '../speech/generateSpeech'

export async function writeAudioFile(audioFile: string, speech: TtsSpeechResult): Promise<void> {
  const writer = new WaveWriter(audioFile, speech.audioSampleRate)
  try {
    await writer.start()
    await writer.writePcmSamples(speech.audioData)
  } finally {
    await writer.finish()
  }
}
