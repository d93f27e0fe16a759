import { join } from 'node:path'
import { env, ModelRegistry } from '@huggingface/transformers'
import type { ShowProgress } from '../../models/Download'
import { downloadFolder } from '../../models/downloadFolder'
import { getHub, getHubAddress } from '../../models/getHubAddress'
import { squeezed, Whisper } from '../recognizers/Whisper'

/** The library knows which files a model has. That it can load them shows that they are whole. */
export function fetchWhisper(name: string, folder: string, showProgress: ShowProgress): Promise<void> {
  return downloadFolder(folder, showProgress, async (download, unfinished) => {
    Object.assign(env, { remoteHost: getHub(), useFSCache: false, fetch: download.fetch })
    const files = await ModelRegistry.get_files(name, { dtype: squeezed })
    // At once, so that the progress soon knows how long all of it takes.
    await Promise.all(files.map(file => download.save(getHubAddress(name, file), join(unfinished, file))))
    await (await Whisper.load(unfinished)).dispose()
  })
}
