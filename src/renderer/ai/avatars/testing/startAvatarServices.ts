import { onTestFinished } from 'vitest'
import type { WebSocket } from 'ws'
import { avatarService } from '../../../../services/avatars/avatarService'
import type { Answer, Call, Service } from '../../../../services/frame/Service'
import { services as allServices } from '../../../../services/services'
import { startTestServices } from '../../../../services/testing/startTestServices'
import { signInTo } from '../../../foundation/cloud/testing/signInTo'
import { getActors } from '../service/avatarRequests'

type StandIn = (call: Call, answerReally: () => ReturnType<Answer>) => ReturnType<Answer>

/** The real services for one test, signed in to. The one for avatars can be made to misbehave. Needs the test shim. */
export async function startAvatarServices() {
  const standIns = new Map<string, StandIn>()
  /** The hub's, oldest first. */
  const sockets: WebSocket[] = []
  const replaceable: Service = (routes, context) => {
    const adderFor =
      (method: 'get' | 'post'): typeof routes.get =>
      (path, answer, options) =>
        routes[method](path, call => standIns.get(path)?.(call, () => answer(call)) ?? answer(call), options)
    const socket: typeof routes.socket = (path, answer) =>
      routes.socket(path, (opened, address) => {
        sockets.push(opened)
        answer(opened, address)
      })
    avatarService({ ...routes, get: adderFor('get'), post: adderFor('post'), socket }, context)
  }
  const services = await startTestServices(
    allServices.map(service => (service === avatarService ? replaceable : service)),
  )
  onTestFinished(services.close)
  await signInTo(services)
  return {
    ...services,
    sockets,
    actors: (await getActors(['did']))._unsafeUnwrap().actors,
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
  }
}
