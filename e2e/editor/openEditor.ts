import type { StartOptions } from '../application/Desktop'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from './EditorWindow'
import { type Content, saveProject } from './saveProject'

/** The application on a new desktop, showing a saved project of these contents, for this test. */
export async function openEditor(contents: Content[], options: StartOptions = {}) {
  const desktop = await openDesktop()
  const file = await saveProject(desktop.home, ...contents)
  const window = new EditorWindow(await desktop.start({ ...options, args: [file] }))
  await window.waitForDocument()
  return Object.assign(window, { file })
}
