import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { assembleServices } from '../frame/assembleServices'
import type { Service } from '../frame/Service'
import { createSetup } from '../host/ServicesSetup'
import { services as allServices } from '../services'

export const testPageOrigin = 'http://verboloapp.localhost'

export type TestServices = Awaited<ReturnType<typeof startTestServices>>

/**
 * The services on a real port, but in the test's own process: `await using services = await startTestServices()`.
 * For a test of the page's clients, `signInTo` connects them.
 */
export async function startTestServices(services: readonly Service[] = allServices) {
  const folder = mkdtempSync(join(tmpdir(), 'verbolo-services-'))
  const listener = createServer().listen(0, '127.0.0.1')
  await once(listener, 'listening')
  const setup = createSetup((listener.address() as AddressInfo).port, {
    pageOrigin: testPageOrigin,
    workFolder: join(folder, 'Services'),
    loginName: 'ada',
    shortcuts: [{ command: 'undo', label: 'Undo', keys: ['Ctrl + Z'] }],
  })
  const { context, routes, accept, announceChallenge, end } = assembleServices(setup, services)
  const connections = new Set<Socket>()
  listener.on('connection', connection => connections.add(connection)).on('connection', accept)
  const { token } = await context.tokens.issue('user')

  async function close() {
    listener.close()
    for (const connection of connections) connection.destroy()
    await end()
    rmSync(folder, { recursive: true, force: true })
  }

  return {
    ...context,
    routes,
    announceChallenge,
    /** The signed-in user's. */
    token,
    /** As the page asks, with the user's token unless the headers name another. */
    fetch: (path: string, options: RequestInit & { headers?: Record<string, string> } = {}) =>
      fetch(setup.origin + path, {
        ...options,
        headers: { origin: testPageOrigin, authorization: `Bearer ${token}`, ...options.headers },
      }),
    close,
    [Symbol.asyncDispose]: close,
  }
}
