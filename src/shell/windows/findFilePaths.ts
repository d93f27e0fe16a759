import type { BrowserPage } from '../browser/BrowserPage'

/** Pages never learn where a file lies; the debugger does. */
export async function findFilePaths(
  page: BrowserPage,
  { request, count }: { request: number; count: number },
) {
  const paths = await Promise.all(
    Array.from({ length: count }, async (_, index) => {
      const expression = `shellPageHost.waitingFiles.get(${request})[${index}]`
      const { result } = await page.send('Runtime.evaluate', { expression })
      const { path } = await page.send('DOM.getFileInfo', { objectId: result.objectId })
      await page.send('Runtime.releaseObject', { objectId: result.objectId })
      return path as string
    }),
  )
  await page.run((request, paths) => window.shellPageHost!.continueWithPaths(request, paths), request, paths)
}
