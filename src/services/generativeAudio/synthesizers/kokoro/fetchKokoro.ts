import { createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { downloadFolder, type ShowProgress } from '../../../models/download'
import { getHubAddress } from '../../../models/getHubAddress'
import { naturalVoices } from '../../voices'
import { Kokoro } from './Kokoro'
import { toSigns } from './signs'

/** That it can say a word shows that the model is whole. */
export function fetchKokoro(name: string, folder: string, showProgress: ShowProgress): Promise<void> {
  return downloadFolder(folder, showProgress, async (download, unfinished) => {
    // The large one first: it says how long all of it takes.
    for (const file of ['onnx/model.onnx', ...naturalVoices.map(({ key }) => `voices/${key}.bin`)]) {
      const response = await download.fetch(getHubAddress(name, file))
      if (!response.ok || !response.body) throw new Error(`status ${response.status} for ${file}`)
      await mkdir(dirname(join(unfinished, file)), { recursive: true })
      await pipeline(response.body, createWriteStream(join(unfinished, file)))
    }
    const kokoro = await Kokoro.load(unfinished)
    const numbers = toSigns([{ phonemes: 'həlˈoʊ', mark: '.' }], true).map(sign => sign.number)
    const { samples } = await kokoro.speak({ voice: naturalVoices[0].key, numbers, speed: 1 })
    if (!samples.some(sample => Math.abs(sample) > 0.01)) throw new Error('it stays silent')
    return unfinished
  })
}
