import { realpath, stat } from 'node:fs/promises'
import { describeWav } from '../decoding/readWavHeader'
import { type Ffmpeg, inputFile } from '../Ffmpeg'

interface Stream {
  channels?: number
  width?: number
}

/** Whether the file holds sound or pictures. Never fails. */
export async function isMediaFile(ffmpeg: Ffmpeg, link: string): Promise<boolean> {
  try {
    // Some formats are known by the name's ending alone: under such a name, a link makes sound of any file.
    const path = await realpath(link)
    if (!(await stat(path)).isFile()) return false
    if (describeWav(path)) return true
    const { output } = await ffmpeg.probe(inputFile(path), 'stream=channels,width')
    const { streams } = JSON.parse(output) as { streams: Stream[] }
    return streams.some(stream => stream.channels || stream.width)
  } catch {
    return false
  }
}
