import type { PageMessenger, PageShell } from '../../../shell/Shell'
import { createFileWriter } from '../../foundation/system/fileWriter'
import type { FileHandle, FileOperations, NodeShim } from '../../foundation/system/nodeShim'
import { buffer } from '../../foundation/values/bytes'
import { cryptography } from '../../foundation/values/hash'
import { bridgeChannels, type PageFacts, remoteFileOperations } from './bridgeProtocol'
import { inspect } from './inspect'
import { createPathRules } from './pathRules'

/** The operating system as the page reaches it. What can be worked out in the page never leaves it. */
export function createSystemShim({ messenger, getPathForFile }: PageShell, facts: PageFacts): NodeShim {
  const isWindows = facts.operatingSystem.platform === 'win32'
  const promises = createFileOperations(messenger)
  return {
    buffer,
    clipboard: {
      writeText(text) {
        messenger
          .invoke(bridgeChannels.writeClipboard, text)
          .catch(error => console.error('Unable to write to the clipboard', error))
      },
      readText: () => messenger.invoke(bridgeChannels.readClipboard),
    },
    crypto: cryptography,
    fs: {
      promises,
      createWriteStream: path => createFileWriter(() => promises.open(path, 'w')),
      existsSync: path => messenger.sendSync(bridgeChannels.exists, path),
    },
    os: {
      homedir: () => facts.homeFolder,
      info: () => facts.operatingSystem,
      username: () => facts.userName,
    },
    path: createPathRules(isWindows, facts.workingFolder),
    util: { inspect },
    webUtils: { getPathForFile },
    global: { gc: (globalThis as { gc?: () => void }).gc },
    url: { fileURLToPath: address => toPath(new URL(address), isWindows) },
    crossThreadEnvVars: facts.crossThreadEnvVars,
    keyring: {
      setPassword: (service, account, secret) =>
        messenger.invoke(bridgeChannels.setPassword, service, account, secret),
      getPassword: (service, account) => messenger.invoke(bridgeChannels.getPassword, service, account),
      deletePassword: (service, account) => messenger.invoke(bridgeChannels.deletePassword, service, account),
    },
  }
}

function createFileOperations(messenger: PageMessenger): FileOperations {
  const remote = Object.fromEntries(
    remoteFileOperations.map(operation => [
      operation,
      (...args: unknown[]) => messenger.invoke(bridgeChannels.file, operation, ...args),
    ]),
  ) as unknown as FileOperations

  const open: FileOperations['open'] = async (path, flags): Promise<FileHandle> => {
    const id: number = await messenger.invoke(bridgeChannels.openFile, path, flags)
    return {
      write: (data, position) => messenger.invoke(bridgeChannels.writeOpenFile, id, data, position),
      close: () => messenger.invoke(bridgeChannels.closeFile, id),
    }
  }
  return {
    ...remote,
    open,
    async writeFile(path, data, options) {
      if (typeof data === 'string' || data instanceof Uint8Array) return remote.writeFile(path, data, options)
      const file = await open(path, options?.flag ?? 'w')
      try {
        for await (const piece of data) await file.write(piece)
      } finally {
        await file.close()
      }
    },
  }
}

function toPath({ protocol, host, pathname }: URL, isWindows: boolean): string {
  if (protocol !== 'file:') throw new TypeError('The URL must be of scheme file')
  const path = decodeURIComponent(pathname)
  if (!isWindows) return path
  const withBackslashes = path.replaceAll('/', '\\')
  return host ? `\\\\${host}${withBackslashes}` : withBackslashes.slice(1)
}
