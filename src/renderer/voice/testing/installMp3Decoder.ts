import { vi } from 'vitest'
import { decodeSound } from '../../../services/generativeAudio/testing/askToSpeak'

/** Node has no Web Audio. This gives it the little that speech needs, with ffmpeg in the browser's place. */
export function installMp3Decoder(): void {
  class OfflineAudioContext {
    private readonly sampleRate: number

    constructor(_channelCount: number, _length: number, sampleRate: number) {
      this.sampleRate = sampleRate
    }

    async decodeAudioData(bytes: ArrayBuffer) {
      const samples = decodeSound(new Uint8Array(bytes), this.sampleRate, ['-f', 'mp3'])
      return { getChannelData: () => Float32Array.from(samples, sample => sample / 32_768) }
    }
  }
  vi.stubGlobal('OfflineAudioContext', OfflineAudioContext)
}
