import { liveFormat } from '../../../../protocols/listen'
import { float32ArrayToPCM16 } from '../../../model/project/sound/waveFile'
import { AudioDownsampler } from './AudioDownsampler'

/** Turns the microphone's blocks into the bytes that live recognition takes. */
export class StreamingSpeechSampler {
  private resampler: AudioDownsampler | undefined

  processSamples(sampleRate: number, samples: Float32Array): Uint8Array<ArrayBuffer> {
    if (sampleRate === liveFormat.sample_rate) return float32ArrayToPCM16(samples)
    this.resampler ??= new AudioDownsampler(sampleRate, liveFormat.sample_rate)
    return float32ArrayToPCM16(this.resampler.downsample(samples))
  }
}
