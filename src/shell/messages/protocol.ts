/** What travels between a page and the main process. */
export type PageMessage =
  | { kind: 'send'; channel: string; args: unknown[] }
  | { kind: 'invoke'; id: number; channel: string; args: unknown[] }

export type MainMessage =
  | { kind: 'message'; channel: string; args: unknown[] }
  | { kind: 'answer'; id: number; value?: unknown; error?: unknown }

export interface SyncRequest {
  channel: string
  args: unknown[]
  /** Messages that the page has put on the socket before: they come first. */
  sentBefore: number
  /** Messages that still waited for the socket. */
  unsent: PageMessage[]
}

export interface SyncAnswer {
  value?: unknown
  error?: unknown
}

export const socketPath = '/.shell/socket'
export const syncPath = '/.shell/sync'
