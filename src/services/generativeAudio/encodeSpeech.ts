import { Ffmpeg, feed } from '../../engine/node/Ffmpeg'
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
  const ffmpeg = new Ffmpeg()
  const first = await passages.next()
  if (first.done) return
  const input = ['-f', 's16le', '-ac', '1', '-ar', `${first.value.sampleRate}`, '-i', 'pipe:0']
  const encoder = ffmpeg.start([...input, ...describeOutput(format), 'pipe:1'], signal, 'pipe')

  async function* readBytes() {
    yield bytesOf(first.value)
    for await (const passage of passages) yield bytesOf(passage)
  }
  const fed = feed(encoder, readBytes())
  // Whoever stops reading doesn't wait for it.
  fed.catch(() => {})
  yield* encoder.stdout!
  await fed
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
