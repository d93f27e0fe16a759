import { randomBytes } from 'node:crypto'
import type { Shortcut } from '../help/shortcuts'

/** All that the services know. The main process keeps it, so that a new process takes over where the last one died. */
export interface ServicesSetup {
  origin: string
  /** Of the application's own page: the only one that is answered. */
  pageOrigin: string
  workFolder: string
  signingKey: string
  /** The application's own, for its help. */
  shortcuts: readonly Shortcut[]
  account: {
    /** Can't be guessed: the profile is answered under it without a token. */
    id: string
    loginName: string
    refreshToken: string
  }
}

export interface SetupOptions extends Pick<ServicesSetup, 'pageOrigin' | 'workFolder' | 'shortcuts'> {
  loginName: string
}

export const createSecret = () => randomBytes(32).toString('base64url')

/** Its secrets hold for one run of the application, and are written nowhere. */
export function createSetup(port: number, { loginName, ...options }: SetupOptions): ServicesSetup {
  const account = { id: createSecret(), loginName, refreshToken: createSecret() }
  return { ...options, origin: `http://127.0.0.1:${port}`, signingKey: createSecret(), account }
}

/** From the main process to that of the services. Secrets go this way because other users can read a command line. */
export type HostMessage =
  | { type: 'setup'; setup: ServicesSetup }
  | { type: 'challenge'; challenge: string }
  /** Comes with the connection itself. */
  | { type: 'connection' }
