import { createTemplate } from '../../renderer/chrome/menus/applicationMenu'
import { shell } from '../preamble'

let isPending = false

/**
 * Binds the menu's accelerators anew. The bar itself is drawn by the page. One selection change brings several calls
 * in a row, so they are gathered.
 */
export function rebuildApplicationMenu() {
  if (isPending) return
  isPending = true
  setImmediate(() => {
    isPending = false
    shell.menus.setApplicationMenu(createTemplate())
  })
}
