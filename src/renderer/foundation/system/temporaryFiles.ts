// Every user of this computer can look into the system's temporary folder, and what we put there is a person's voice.
import { getPath } from '../messages/systemRequests'
import { join, mkdtemp } from './files'
import { getNodeShimForCurrentThread } from './nodeShim'

/** A new folder that only this user can enter. Its name begins with the prefix. */
export const makeTemporaryFolder = async (prefix: string): Promise<string> =>
  mkdtemp(join(await getTemporaryFolder(), prefix))

/** A new empty file that only this user can read, for whoever fills it. */
export async function makeTemporaryFile(name: string): Promise<string> {
  const path = join(await getTemporaryFolder(), name)
  await getNodeShimForCurrentThread().fs.promises.writeFile(path, '', { flag: 'wx', mode: 0o600 })
  return path
}

async function getTemporaryFolder(): Promise<string> {
  const folder = await getPath('temp')
  if (folder.isErr()) throw new Error('Failed to get user temp data path.')
  return folder.value
}
