import { rename } from 'node:fs/promises'
import { type Ffmpeg, inputFile, outputFile } from '../Ffmpeg'
import { withUnfinishedFile } from '../files/withUnfinishedFile'

/** False when the source can't be read as sound. The destination appears only when it is whole. */
export async function transcodeToWav(
  ffmpeg: Ffmpeg,
  source: string,
  destination: string,
  sampleRate: number,
): Promise<boolean> {
  const sound = ['-map', '0:a:0', '-ar', `${sampleRate}`, '-c:a', 'pcm_s16le', '-rf64', 'auto']
  try {
    await withUnfinishedFile(destination, async unfinished => {
      await ffmpeg.run([...inputFile(source), ...sound, ...outputFile(unfinished, 'wav')])
      await rename(unfinished, destination)
    })
    return true
  } catch {
    return false
  }
}
