import type { Page } from 'playwright-core'

/** The numbers are the driver's. */
const operations = { copy: 1, move: 16 }

interface DragData {
  items: { mimeType: string; data: string }[]
  files: string[]
  dragOperationsMask: number
}

/** As from a file manager, or from a browser's list of downloads, which offers only a copy. */
export const dropFile = (page: Page, file: string, offered: 'copy' | 'move' = 'move') =>
  drop(page, { items: [], files: [file], dragOperationsMask: operations[offered] })

/** As from a browser's page. */
export function dropLink(page: Page, address: string) {
  const items = [{ mimeType: 'text/uri-list', data: address }]
  return drop(page, { items, files: [], dragOperationsMask: operations.copy })
}

async function drop(page: Page, data: DragData): Promise<void> {
  const session = await page.context().newCDPSession(page)
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data })
  }
}
