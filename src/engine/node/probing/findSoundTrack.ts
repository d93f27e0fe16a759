import { describeWav } from '../decoding/readWavHeader'
import { type Ffmpeg, inputFile } from '../Ffmpeg'

interface SoundStream {
  /** Missing where there is no decoder. */
  sample_fmt?: string
  disposition?: { default?: number }
}

/**
 * Of the sound tracks that can be decoded the one that players take: the first that the file marks as its default, or
 * else the first.
 */
export function chooseSoundTrack(tracks: readonly SoundStream[]): number {
  const decodable = tracks.filter(track => track.sample_fmt)
  const heard = decodable.length > 0 ? decodable : tracks
  return Math.max(0, tracks.indexOf(heard.find(track => track.disposition?.default) ?? heard[0]))
}

/** For a file that nobody has probed. What is wrong with one is told by who decodes it. */
export async function findSoundTrack(ffmpeg: Ffmpeg, path: string): Promise<number> {
  if (describeWav(path)) return 0
  const input = ['-select_streams', 'a', ...inputFile(path)]
  const { output } = await ffmpeg
    .probe(input, 'stream=sample_fmt:stream_disposition=default')
    .catch(() => ({ output: '{"streams":[]}' }))
  return chooseSoundTrack(JSON.parse(output).streams)
}
