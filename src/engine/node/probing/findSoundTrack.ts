import { describeWav } from '../decoding/readWavHeader'
import { type Ffmpeg, inputFile } from '../Ffmpeg'

interface SoundStream {
  disposition?: { default?: number }
}

/** Of several sound tracks the one that players take: the first that the file marks as its default, or else the first. */
export const chooseSoundTrack = (tracks: readonly SoundStream[]): number =>
  Math.max(
    0,
    tracks.findIndex(track => track.disposition?.default),
  )

/** For a file that nobody has probed. What is wrong with one is told by who decodes it. */
export async function findSoundTrack(ffmpeg: Ffmpeg, path: string): Promise<number> {
  if (describeWav(path)) return 0
  const input = ['-select_streams', 'a', ...inputFile(path)]
  const output = await ffmpeg.probe(input, 'stream_disposition=default').catch(() => '{"streams":[]}')
  return chooseSoundTrack(JSON.parse(output).streams)
}
