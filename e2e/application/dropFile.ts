import type { Page } from 'playwright-core'

/** The numbers are the driver's. */
const operations = { copy: 1, move: 16 }

/** As from a file manager, or from a browser's list of downloads, which offers only a copy. */
export async function dropFile(page: Page, file: string, offered: 'copy' | 'move' = 'move'): Promise<void> {
  const session = await page.context().newCDPSession(page)
  const data = { items: [], files: [file], dragOperationsMask: operations[offered] }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data })
  }
}
