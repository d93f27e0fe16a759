import { registerHandlers, sendCommand } from '../renderer/foundation/commands/commandBus'
import { startPreventingDisplaySleep, stopPreventingDisplaySleep } from '../renderer/foundation/displaySleep'
import { rebuildApplicationMenu } from './applicationMenu'
import { registerContextMenus } from './contextMenus'
import { registerDebugCommands } from './debugCommands'
import { registerEmbeddedViewHandlers } from './embeddedViews'
import { openExternal } from './externalAddresses'
import { MainWindow, mayOpenDevTools } from './MainWindow'
import { registerPageRequests } from './pageRequests'
import { plugInPlaces } from './plugInPlaces'
import { acknowledgementsFile, shell } from './preamble'
import { addRecentProject, clearRecentProjects } from './recentProjects'

const window = () => MainWindow.get()
const logFailure = (error: unknown) => console.error(error)

/** The commands that only the main process can carry out. */
export function registerMainCommandHandlers() {
  registerPageRequests()
  registerContextMenus()
  registerEmbeddedViewHandlers()
  registerDebugCommands()
  registerHandlers({
    settingChanged: rebuildApplicationMenu,
    commandStateChanged: rebuildApplicationMenu,
    selectionChanged: rebuildApplicationMenu,
    featureSwitched: rebuildApplicationMenu,

    quit: () => shell.app.quit(),
    exit: (_event, code: number) => shell.app.exit(code),
    quitAndUpdate: () => plugInPlaces.updates?.quitAndInstallUpdate(),

    openExternal: (_event, address: string) => void openExternal(address).catch(logFailure),
    showItemInFolder: (_event, path: string) => void shell.system.showItemInFolder(path).catch(logFailure),
    openAcknowledgements: () => void shell.system.openPath(acknowledgementsFile).catch(logFailure),

    preventSleep: (_event, on: boolean) =>
      on ? startPreventingDisplaySleep() : stopPreventingDisplaySleep(),
    preventBackgroundThrottling: (_event, on: boolean) => window().setBackgroundThrottling(!on),
    setProgressBar: (_event, value: number) => window().setProgressBar(value),
    updateWindowTitle: (_event, _path: string, title: string) => window().setTitle(title),
    toggleFullScreen: () => window().setFullScreen(!window().isFullScreen),
    minimize: () => window().minimize(),
    toggleDevTools: () => mayOpenDevTools() && window().toggleDevTools(),

    addRecentProject: (_event, path: string) => addRecentProject(path),
    clearRecentProjects,

    installAligner: (_event, languageCode: string) => {
      if (plugInPlaces.aligners)
        plugInPlaces.aligners.installAlignerForLanguage(languageCode).catch(logFailure)
      else sendCommand('failedInstallingAligner')
    },
  })
}
