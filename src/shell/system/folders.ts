import { accessSync, constants, readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { type SystemFolder, systemFolders } from '../Shell'

/** Where this system keeps a user's things. */
export function getSystemFolder(name: string, userDataFolder: string): string {
  if (!systemFolders.includes(name as SystemFolder)) throw new Error(`There is no system folder "${name}".`)
  switch (name as SystemFolder) {
    case 'home':
      return homedir()
    case 'temp':
      return getTemporaryFolder()
    case 'appData':
      return getAppDataFolder()
    case 'userData':
      return userDataFolder
    case 'logs':
      return join(userDataFolder, 'logs')
    default:
      return getUserFolder(name as keyof typeof userFolders)
  }
}

/** Whole films are copied there, and many systems keep `/tmp` in memory. */
function getTemporaryFolder(): string {
  const folder = tmpdir()
  if (folder !== '/tmp') return folder
  try {
    accessSync('/var/tmp', constants.W_OK)
    return '/var/tmp'
  } catch {
    return folder
  }
}

export function getAppDataFolder(): string {
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

const userFolders = {
  desktop: ['Desktop', 'XDG_DESKTOP_DIR'],
  documents: ['Documents', 'XDG_DOCUMENTS_DIR'],
  downloads: ['Downloads', 'XDG_DOWNLOAD_DIR'],
  music: ['Music', 'XDG_MUSIC_DIR'],
  pictures: ['Pictures', 'XDG_PICTURES_DIR'],
  videos: [process.platform === 'darwin' ? 'Movies' : 'Videos', 'XDG_VIDEOS_DIR'],
} as const

function getUserFolder(name: keyof typeof userFolders): string {
  const [usualName, variable] = userFolders[name]
  return (process.platform === 'linux' && readUserFolder(variable)) || join(homedir(), usualName)
}

/** Linux users name these folders in their own language, and a file tells how. */
function readUserFolder(variable: string): string | undefined {
  try {
    const text = readFileSync(join(getAppDataFolder(), 'user-dirs.dirs'), 'utf8')
    return new RegExp(`^${variable}="(.+)"$`, 'm').exec(text)?.[1]?.replace(/^\$HOME/, homedir())
  } catch {
    return undefined
  }
}
