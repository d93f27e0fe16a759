import { createRequire } from 'node:module'
import type { ShellCredentials } from '../Shell'

/** Secrets lie in the system's own service or nowhere: the kernel's store would forget them with the next start. */
const options = { linux: { store: 'secret-service' } } as const

export const credentials: ShellCredentials = {
  async set(service, account, secret) {
    await openEntry(service, account).setSecret(secret)
  },
  async get(service, account) {
    const secret = await openEntry(service, account).getSecret()
    if (!secret) throw new Error(`Nothing is stored for ${service}.`)
    return Uint8Array.from(secret)
  },
  async delete(service, account) {
    await openEntry(service, account).deleteCredential()
  },
}

function openEntry(service: string, account: string) {
  // Loaded on first use: it is made for each system apart, and a start mustn't wait for it or fail with it.
  const { AsyncEntry }: typeof import('@napi-rs/keyring') = createRequire(import.meta.url)('@napi-rs/keyring')
  return new AsyncEntry(service, account, options)
}
