import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { assembleServices } from '../frame/assembleServices'
import type { Answer, Call, Routes, Service } from '../frame/Service'
import { createSetup } from '../host/ServicesSetup'
import { services as allServices } from '../services'

export const testPageOrigin = 'http://verboloapp.localhost'

type StandIn = (call: Call, answerReally: () => ReturnType<Answer>) => ReturnType<Answer>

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
  const standIns = new Map<string, StandIn>()
  const { context, routes, accept, announceChallenge, end } = assembleServices(
    setup,
    services.map(service => (routes, context) => service(replaceAnswers(routes, standIns), context)),
  )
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
    /** The stand-in answers the route's requests from now on. */
    answerWith: (path: string, standIn: StandIn) => void standIns.set(path, standIn),
    /** Holds up the route's next request until `release` is called. */
    hold(path: string) {
      const [arrival, release] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
      standIns.set(path, async (_call, answerReally) => {
        standIns.delete(path)
        arrival.resolve()
        await release.promise
        return answerReally()
      })
      return { arrived: arrival.promise, release: release.resolve }
    },
    close,
    [Symbol.asyncDispose]: close,
  }
}

function replaceAnswers(routes: Routes, standIns: ReadonlyMap<string, StandIn>): Routes {
  const adderFor =
    (method: 'get' | 'post' | 'put' | 'delete'): Routes['get'] =>
    (path, answer, options) =>
      routes[method](path, call => standIns.get(path)?.(call, () => answer(call)) ?? answer(call), options)
  return {
    get: adderFor('get'),
    post: adderFor('post'),
    put: adderFor('put'),
    delete: adderFor('delete'),
    socket: (...route) => routes.socket(...route),
  }
}
