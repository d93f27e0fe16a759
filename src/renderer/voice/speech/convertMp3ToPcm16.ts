import { float32ArrayToPCM16 } from '../../model/project/sound/waveFile'

/** The first channel, at this rate whatever the stream's own. The browser takes the bytes away from the caller. */
export async function convertMp3ToPcm16(mp3: Uint8Array<ArrayBuffer>, sampleRate: number) {
  const whole = mp3.byteLength === mp3.buffer.byteLength ? mp3 : mp3.slice()
  // An offline context opens no output device, and has nothing to close.
  const sound = await new OfflineAudioContext(1, 1, sampleRate).decodeAudioData(whole.buffer)
  return float32ArrayToPCM16(sound.getChannelData(0))
}
