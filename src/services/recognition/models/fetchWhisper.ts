import { join } from 'node:path'
import { env } from '@huggingface/transformers'
import { downloadFolder, type ShowProgress } from '../../models/download'
import { getHub, getHubAddress } from '../../models/getHubAddress'
import { Whisper } from '../recognizers/Whisper'

/** The library knows which files a model has, so it fetches them. That it can load them shows that they are whole. */
export function fetchWhisper(name: string, folder: string, showProgress: ShowProgress): Promise<void> {
  return downloadFolder(folder, showProgress, async (download, unfinished) => {
    Object.assign(env, {
      remoteHost: getHub(),
      cacheDir: unfinished,
      allowLocalModels: false,
      fetch: download.fetch,
    })
    // The library would go on without a file that it can't get, and then fail with a riddle.
    const probe = await download.fetch(getHubAddress(name, 'config.json'))
    if (!probe.ok) throw new Error(`status ${probe.status}`)
    await probe.bytes()
    await (await Whisper.load(name)).dispose()
    return join(unfinished, name)
  })
}
