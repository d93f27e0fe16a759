import { rename } from 'node:fs/promises'
import { soundInput } from '../decoding/soundInput'
import { type Ffmpeg, outputFile } from '../Ffmpeg'
import { withUnfinishedFile } from '../files/withUnfinishedFile'
import { findSoundTrack } from '../probing/findSoundTrack'

/** False when the source can't be read as sound. The destination appears only when it is whole. */
export async function transcodeToWav(
  ffmpeg: Ffmpeg,
  source: string,
  destination: string,
  sampleRate: number,
): Promise<boolean> {
  const format = ['-c:a', 'pcm_s16le', '-rf64', 'auto']
  try {
    await withUnfinishedFile(destination, async unfinished => {
      const track = await findSoundTrack(ffmpeg, source)
      await ffmpeg.run([
        ...soundInput(source, track, [`aresample=${sampleRate}`]),
        ...format,
        ...outputFile(unfinished, 'wav'),
      ])
      await rename(unfinished, destination)
    })
    return true
  } catch {
    return false
  }
}
