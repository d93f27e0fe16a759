import { registerHandlers } from '../renderer/foundation/commands/commandBus'
import { abortMessageBox } from '../renderer/foundation/dialogs/nativeDialogs'
import {
  startPreventingDisplaySleep,
  stopPreventingDisplaySleep,
} from '../renderer/foundation/system/displaySleep'
import { registerAlignerInstaller } from './aligner/registerAlignerInstaller'
import { rebuildApplicationMenu } from './menus/applicationMenu'
import { registerContextMenus } from './menus/contextMenus'
import { registerDebugCommands } from './menus/debugCommands'
import { addRecentProject, clearRecentProjects } from './menus/recentProjects'
import { acknowledgementsFile, shell } from './preamble'
import { openExternal } from './requests/externalAddresses'
import { registerPageRequests } from './requests/pageRequests'
import type { RunningDeployment } from './startup/startDeployment'
import { registerEmbeddedViewHandlers } from './window/embeddedViews'
import { MainWindow, mayOpenDevTools } from './window/MainWindow'

/** None for what a page still sends while it closes: a new window would never do so, and the process never end. */
const findWindow = () => (MainWindow.isOpen() ? MainWindow.get() : undefined)
const logFailure = (error: unknown) => console.error(error)

/** The commands that only the main process can carry out. */
export function registerMainCommandHandlers(deployment: RunningDeployment) {
  registerPageRequests(deployment)
  registerAlignerInstaller(shell.messages)
  registerContextMenus()
  registerEmbeddedViewHandlers()
  registerDebugCommands()
  registerHandlers({
    settingChanged: rebuildApplicationMenu,
    commandStateChanged: rebuildApplicationMenu,
    selectionChanged: rebuildApplicationMenu,
    featureSwitched: rebuildApplicationMenu,

    quit: () => shell.app.quit(),
    exit: (_event, code) => shell.app.exit(code),

    abortMessageBox,
    openExternal: (_event, address) => void openExternal(address).catch(logFailure),
    showItemInFolder: (_event, path) => void shell.system.showItemInFolder(path).catch(logFailure),
    openAcknowledgements: () => void shell.system.openPath(acknowledgementsFile).catch(logFailure),

    preventSleep: (_event, on) => (on ? startPreventingDisplaySleep() : stopPreventingDisplaySleep()),
    preventBackgroundThrottling: (_event, on) => findWindow()?.setBackgroundThrottling(!on),
    setProgressBar: (_event, value) => findWindow()?.setProgressBar(value),
    updateWindowTitle: (_event, _path, title) => findWindow()?.setTitle(title),
    toggleFullScreen() {
      const window = findWindow()
      window?.setFullScreen(!window.isFullScreen)
    },
    minimize: () => findWindow()?.minimize(),
    toggleDevTools: () => mayOpenDevTools() && findWindow()?.toggleDevTools(),

    addRecentProject: (_event, path) => addRecentProject(path),
    clearRecentProjects,
  })
}
