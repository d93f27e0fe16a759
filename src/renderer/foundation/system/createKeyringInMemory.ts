import type { Keyring } from './nodeShim'

/** Its secrets end with the process. */
export function createKeyringInMemory(): Keyring {
  const secrets = new Map<string, Uint8Array>()
  const toKey = (service: string, account: string) => JSON.stringify([service, account])
  return {
    async setPassword(service, account, secret) {
      secrets.set(toKey(service, account), secret)
    },
    getPassword: async (service, account) => secrets.get(toKey(service, account)),
    async deletePassword(service, account) {
      secrets.delete(toKey(service, account))
    },
  }
}
