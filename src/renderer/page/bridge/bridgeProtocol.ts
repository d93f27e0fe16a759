import type {
  CrossThreadEnvVars,
  FileOperations,
  OperatingSystemInfo,
} from '../../foundation/system/nodeShim'

/** What the bridge of a page asks of the main process, besides what shared code asks. */
export const bridgeChannels = {
  /** Synchronous: all that the page needs to know at its start, in one answer. */
  facts: 'bridge-facts',
  /** Synchronous: a path. */
  exists: 'bridge-file-exists',
  file: 'bridge-file',
  openFile: 'bridge-open-file',
  writeOpenFile: 'bridge-write-open-file',
  closeFile: 'bridge-close-file',
  writeClipboard: 'bridge-write-clipboard',
  readClipboard: 'bridge-read-clipboard',
  setPassword: 'bridge-set-password',
  getPassword: 'bridge-get-password',
  deletePassword: 'bridge-delete-password',
  fileVersion: 'bridge-file-version',
  log: 'bridge-log',
  /** What the media engine asks, whether the page waits for it or not. */
  media: 'bridge-media',
} as const

/** Where the page and its workers fetch sound. */
export const mediaAddress = '/media/'

export interface PageFacts {
  isPackaged: boolean
  cspNonce: string
  logFile: string
  crossThreadEnvVars: CrossThreadEnvVars
  homeFolder: string
  workingFolder: string
  userName: string
  operatingSystem: OperatingSystemInfo
  /** Answers to what the page's modules ask as they load, by request. Each question would hold the start up. */
  firstAnswers: Record<string, unknown>
}

/** Those that answer with plain data; an open file stays in the main process. */
export const remoteFileOperations = [
  'access',
  'appendFile',
  'chmod',
  'copyFile',
  'link',
  'mkdir',
  'mkdtemp',
  'readdir',
  'readdirWithFileTypes',
  'readFile',
  'readDocument',
  'readFileBytes',
  'readlink',
  'realpath',
  'rename',
  'rm',
  'rmdir',
  'stat',
  'lstat',
  'sync',
  'unlink',
  'utimes',
  'writeFile',
] as const satisfies (keyof FileOperations)[]
export type RemoteFileOperation = (typeof remoteFileOperations)[number]
