import { vi } from 'vitest'
import { getNodeShimForCurrentThread } from '../system/nodeShim'

/** From now on nothing that is asked of the folder is answered, as by a network drive that has gone, until it returns. */
export function silenceDrive(folder: string) {
  const { promises } = getNodeShimForCurrentThread().fs
  const asked: string[] = []
  const returned = Promise.withResolvers<void>()
  for (const name of ['access', 'lstat', 'readFile', 'readdirWithFileTypes', 'stat'] as const) {
    const ask = promises[name] as (path: string, ...rest: unknown[]) => Promise<unknown>
    vi.spyOn(promises, name).mockImplementation((async (path: string, ...rest: unknown[]) => {
      if (path.startsWith(folder)) {
        asked.push(path)
        await returned.promise
      }
      return ask(path, ...rest)
    }) as never)
  }
  // As the main process does it for the page after a while.
  const giveUp = () => returned.reject(Object.assign(new Error('No answer'), { code: 'ETIMEDOUT' }))
  return { asked, comeBack: returned.resolve, giveUp }
}
