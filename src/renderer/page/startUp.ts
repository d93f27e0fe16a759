import { initializeShortcuts } from '../chrome/shortcuts/initializeShortcuts'
import {
  detachRefreshCommandsListener,
  initializeRefreshCommandsListener,
} from '../chrome/shortcuts/refreshCommandsListener'
import { registerSubHandlers } from '../editor/commands/registerSubHandlers'
import { updateMenuStatus } from '../editor/commands/updateMenuStatus'
import type { ProjectEditor } from '../editor/ProjectEditor'
import { watchOnlineStatus } from '../foundation/cloud/onlineStatus'
import { registerHandlers, sendCommand, unregisterHandlers } from '../foundation/commands/commandBus'
import { Owner } from '../foundation/tasks/Owner'
import { warnWithoutFolderAccess } from './warnWithoutFolderAccess'

/** Connects the editor to keys, menus and the system. Calls back when the page can be drawn; returns what ends it all. */
export function startUp(editor: ProjectEditor, onInitialized: () => void): () => void {
  const owned = new Owner()
  initializeShortcuts()
  owned.add(registerSubHandlers(editor))
  initializeRefreshCommandsListener(updateMenuStatus)
  owned.add(detachRefreshCommandsListener)
  // The stores were filled before anyone listened, and most of the File menu starts disabled.
  updateMenuStatus()
  owned.add(preventDraggingOfContent())

  // Nothing here can be lost yet, so closing needs no question.
  const handlers = registerHandlers({ beginClosingMainWindow: () => sendCommand('finishClosingMainWindow') })
  owned.add(() => unregisterHandlers(handlers))

  void warnWithoutFolderAccess()
  void owned.add(watchOnlineStatus()).firstCheck.then(onInitialized)
  return () => owned.dispose()
}

/** Pictures and selected texts would otherwise follow the pointer like files. */
function preventDraggingOfContent(): () => void {
  const prevent = (event: DragEvent) => event.preventDefault()
  document.addEventListener('dragstart', prevent)
  return () => document.removeEventListener('dragstart', prevent)
}
