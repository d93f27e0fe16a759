import { Ffmpeg } from '../../engine/node/Ffmpeg'
import type { SoundFormat } from '../../protocols/generativeAudio'
import type { Speech } from './synthesizers/Synthesizer'

/** Encoder and decoder put these before the sound, and a stream has no header that would tell to skip them. */
const MP3_DELAY_SAMPLES = 1105

/** By how many seconds the decoded sound is late. */
export const getDecodingDelay = ({ codec, sampleRate }: SoundFormat) =>
  codec === 'mp3' ? MP3_DELAY_SAMPLES / sampleRate : 0

/** Makes one stream of the passages, which all have one rate. Whoever stops reading it aborts the signal. */
export async function* encodeSpeech(
  passages: AsyncGenerator<Speech>,
  format: SoundFormat,
  signal: AbortSignal,
): AsyncGenerator<Buffer> {
  /** All of them: should the encoder be killed, it gets them again. */
  const spoken: Promise<IteratorResult<Speech, void>>[] = []
  const take = (index: number) => {
    spoken[index] ??= passages.next()
    return spoken[index]
  }
  const first = await take(0)
  if (first.done) return
  const input = ['-f', 's16le', '-ac', '1', '-ar', `${first.value.sampleRate}`, '-i', 'pipe:0']
  yield* new Ffmpeg().read([...input, ...describeOutput(format)], signal, async function* () {
    for (let index = 0; ; index++) {
      const { done, value } = await take(index)
      if (done) return
      yield bytesOf(value)
    }
  })
}

const bytesOf = ({ samples }: Speech) => Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)

function describeOutput({ codec, sampleRate, kilobitsPerSecond = 96 }: SoundFormat): string[] {
  const bitRate = ['-b:a', `${kilobitsPerSecond}k`]
  const encoding = {
    mp3: ['-c:a', 'libmp3lame', ...bitRate, '-f', 'mp3', '-write_xing', '0', '-id3v2_version', '0'],
    opus: ['-c:a', 'libopus', ...bitRate, '-f', 'ogg'],
    pcm: ['-f', 's16le'],
  }
  // Else every frame would become a record of its own.
  return ['-ar', `${sampleRate}`, ...encoding[codec], '-flush_packets', '0']
}
