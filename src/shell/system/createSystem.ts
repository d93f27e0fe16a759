import type { Display, MicrophoneAccess, ShellLog, ShellSystem } from '../Shell'
import { getDefaultMicrophone } from './defaultMicrophone'
import { getFileVersion } from './fileVersion'
import { getSystemFolder } from './folders'
import { getFreeDiskSpace } from './freeDiskSpace'
import { openExternal, openPath, showItemInFolder } from './openers'
import { addRecentDocument, clearRecentDocuments } from './recentDocuments'
import { runProgram } from './runProgram'
import type { ServicePage } from './ServicePage'
import type { SoundConnection } from './SoundConnection'
import {
  getApplicationForScheme,
  type ProgramIdentity,
  registerUriScheme,
  unregisterUriScheme,
} from './uriSchemes'

interface SystemParts {
  identity: ProgramIdentity
  userDataFolder: string
  log: ShellLog
  servicePage: ServicePage
  soundConnection: SoundConnection
  getDisplays(): Display[]
}

/** The services of the operating system. */
export function createSystem({
  identity,
  userDataFolder,
  log,
  servicePage,
  soundConnection,
  getDisplays,
}: SystemParts): ShellSystem {
  return {
    getPath: folder => getSystemFolder(folder, userDataFolder),
    getDisplays,
    openExternal,
    openPath,
    showItemInFolder,
    getFreeDiskSpace,
    preventDisplaySleep() {
      const blocker = servicePage.preventDisplaySleep()
      blocker.catch(error => log.warn('The display may go to sleep', error))
      return () => void blocker.then(stop => stop()).catch(() => {})
    },
    addRecentDocument: path => addRecentDocument(path, identity.name),
    clearRecentDocuments: () => clearRecentDocuments(identity.name),
    registerUriScheme: (scheme, command = process.argv.slice(0, 2)) =>
      registerUriScheme(scheme, identity, command),
    unregisterUriScheme: scheme => unregisterUriScheme(scheme, identity),
    getApplicationForScheme,
    getMicrophoneAccess,
    askForMicrophoneAccess: async () => (await getMicrophoneAccess()) !== 'denied',
    getDefaultMicrophone,
    renewSoundConnection: () => soundConnection.renew(),
    getFileVersion,
  }
}

/** Pages of the application may always record; Windows has a switch above that. */
async function getMicrophoneAccess(): Promise<MicrophoneAccess> {
  if (process.platform === 'linux') return 'granted'
  if (process.platform !== 'win32') return 'unknown'
  const store =
    'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\CapabilityAccessManager\\ConsentStore\\microphone'
  const output = await runProgram('reg.exe', ['query', store, '/v', 'Value']).catch(() => '')
  if (output.includes('Allow')) return 'granted'
  return output.includes('Deny') ? 'denied' : 'unknown'
}
