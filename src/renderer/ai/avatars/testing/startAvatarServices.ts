/*
 * Starts the services for a test, with the avatar service wrapped so that the test can reach the
 * server's side of each socket opened to it. It then signs in and fetches the actors, so a test
 * can place an order at once.
 */
import { onTestFinished } from 'vitest'
import type { WebSocket } from 'ws'
import { avatarService } from '../../../../services/avatars/avatarService'
import type { Service } from '../../../../services/frame/Service'
import { services as allServices } from '../../../../services/services'
import { startTestServices } from '../../../../services/testing/startTestServices'
import { signInTo } from '../../../foundation/cloud/testing/signInTo'
import { getActors } from '../service/avatarRequests'

/** The real services for one test, signed in to. Needs the test shim. */
export async function startAvatarServices() {
  /** The hub's, oldest first. */
  const sockets: WebSocket[] = []
  const observed: Service = (routes, context) => {
    // Records the socket before passing it on, so it is listed by the time the service's own
    // handler runs.
    const socket: typeof routes.socket = (path, answer) =>
      routes.socket(path, (opened, address) => {
        sockets.push(opened)
        answer(opened, address)
      })
    avatarService({ ...routes, socket }, context)
  }
  // The wrapper takes the place of avatarService by identity; the other services start unchanged.
  const services = await startTestServices(
    allServices.map(service => (service === avatarService ? observed : service)),
  )
  // Registered before the sign-in, so the services are closed even if that or the fetching of
  // actors fails.
  onTestFinished(services.close)
  await signInTo(services)
  return { ...services, sockets, actors: (await getActors(['did']))._unsafeUnwrap().actors }
}
