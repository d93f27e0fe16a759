import { unlinkIfExists } from '../../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../../foundation/system/nodeShim'
import type { CancelToken } from '../../../foundation/tasks/cancellation'

/** For logs and error texts: the query is all that protects the service's videos. */
export const withoutQuery = (address: string) => address.replace(/[?#].*/s, '')

/** Sends no token and has no time limit. A download that fails or is cancelled leaves no file. */
export async function downloadFile(fileUrl: string, path: string, token: CancelToken): Promise<void> {
  // The browser's own complaint would quote it whole.
  if (!URL.canParse(fileUrl)) throw new Error(`Failed to get ${withoutQuery(fileUrl)}. It is no address.`)
  try {
    const { status, body } = await fetch(fileUrl, { signal: token })
    if (status !== 200 || !body)
      throw new Error(`Failed to get ${withoutQuery(fileUrl)}. Status code: ${status}`)
    const file = getNodeShimForCurrentThread().fs.createWriteStream(path)
    await body
      .pipeTo(new WritableStream({ write: async chunk => void (await file.write(chunk)) }))
      .finally(() => file.close())
    token.throwIfAborted()
  } catch (error) {
    await unlinkIfExists(path)
    throw error
  }
}
