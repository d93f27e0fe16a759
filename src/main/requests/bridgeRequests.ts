import type { HelpTarget } from '../../protocols/helpPages'
import { openRedirect } from '../../renderer/foundation/cloud/redirects'
import { mirroredValues } from '../../renderer/foundation/messages/ipcProxy'
import { bridgeCommands } from '../../renderer/foundation/messages/requestNames'
import {
  type FileHandle,
  getNodeShimForCurrentThread,
  isPackaged,
} from '../../renderer/foundation/system/nodeShim'
import {
  bridgeChannels,
  type PageFacts,
  type RemoteFileOperation,
  remoteFileOperations,
} from '../../renderer/page/bridge/bridgeProtocol'
import type { MessageBoxOptions } from '../../shell/Shell'
import { whenDriveAnswers } from '../../shell/system/askDrive'
import { LogFile } from '../LogFile'
import { logFiles, shell } from '../preamble'
import { getCurrentCspNonce, MainWindow } from '../window/MainWindow'
import { longestSilence, runFileOperation } from './filesOfPage'
import { endMediaHost, registerMediaRequests } from './mediaHost'

/** The main process's side of the object through which a page reaches the operating system. */
export function registerBridgeRequestHandlers() {
  const { messages, clipboard } = shell
  const { crossThreadEnvVars, os, keyring } = getNodeShimForCurrentThread()
  const openFiles = registerFileRequests()
  registerMediaRequests()

  messages.handleSync(bridgeChannels.facts, (): PageFacts => {
    // A page asks once, when it loads: what an earlier load left open belongs to nobody.
    openFiles.closeAll()
    endMediaHost()
    return {
      isPackaged: isPackaged(),
      cspNonce: getCurrentCspNonce(),
      logFile: logFiles.page,
      crossThreadEnvVars,
      homeFolder: os.homedir(),
      workingFolder: process.cwd(),
      userName: os.username(),
      operatingSystem: os.info(),
      firstAnswers: mirroredValues,
    }
  })
  messages.handle(bridgeChannels.writeClipboard, (_event, text: string) => clipboard.writeText(text))
  messages.handle(bridgeChannels.readClipboard, () => clipboard.readText())
  messages.handle(bridgeChannels.setPassword, (_event, ...entry: [string, string, Uint8Array]) =>
    keyring.setPassword(...entry),
  )
  messages.handle(bridgeChannels.getPassword, (_event, ...entry: [string, string]) =>
    keyring.getPassword(...entry),
  )
  messages.handle(bridgeChannels.deletePassword, (_event, ...entry: [string, string]) =>
    keyring.deletePassword(...entry),
  )
  messages.handle(bridgeChannels.fileVersion, (_event, path: string) => shell.system.getFileVersion(path))

  const log = new LogFile(logFiles.page)
  messages.on(bridgeChannels.log, (_event, line: string) => log.write(line))

  messages.handleSync(bridgeCommands.showDialogSync, async (_event, options: MessageBoxOptions) => {
    const owner = MainWindow.isOpen() ? MainWindow.get() : undefined
    return (await shell.dialogs.showMessageBox(options, owner)).response
  })
  messages.on(bridgeCommands.openRedirect, (_event, target: HelpTarget) => openRedirect(target))
  messages.on(bridgeCommands.exitWithCode, (_event, code: number) => shell.app.exit(code))
}

function registerFileRequests() {
  const { messages } = shell
  const { fs } = getNodeShimForCurrentThread()
  const openFiles = new Map<number, FileHandle>()
  let lastId = 0

  const getOpenFile = (id: number) => {
    const file = openFiles.get(id)
    if (!file) throw new Error('This file is no longer open')
    return file
  }
  messages.handleSync(bridgeChannels.exists, (_event, path: string) => fs.existsSync(path))
  messages.handle(bridgeChannels.file, (_event, operation: RemoteFileOperation, ...args: unknown[]) => {
    if (!remoteFileOperations.includes(operation)) throw new Error(`Unknown file operation "${operation}"`)
    return runFileOperation(operation, args)
  })
  messages.handle(bridgeChannels.openFile, async (_event, path: string, flags: string) => {
    const id = ++lastId
    await whenDriveAnswers(path, longestSilence)
    openFiles.set(id, await fs.promises.open(path, flags))
    return id
  })
  messages.handle(
    bridgeChannels.writeOpenFile,
    (_event, id: number, data: string | Uint8Array, position?: number) =>
      getOpenFile(id).write(data, position),
  )
  messages.handle(bridgeChannels.closeFile, async (_event, id: number) => {
    const file = getOpenFile(id)
    openFiles.delete(id)
    await file.close()
  })

  return {
    closeAll() {
      for (const file of openFiles.values()) file.close().catch(error => console.warn(error))
      openFiles.clear()
    },
  }
}
