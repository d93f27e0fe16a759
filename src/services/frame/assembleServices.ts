import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import type { Socket } from 'node:net'
import { join } from 'node:path'
import type { ServicesSetup } from '../host/ServicesSetup'
import { Guard } from './Guard'
import { Router } from './Router'
import type { Service, ServiceContext } from './Service'
import { Tokens } from './Tokens'

const removal = { recursive: true, force: true, maxRetries: 3 }

/** Puts the services behind one guard, ready to be handed connections. */
export function assembleServices(setup: ServicesSetup, services: readonly Service[]) {
  const { origin, pageOrigin, account } = setup
  rmSync(setup.workFolder, removal)
  mkdirSync(setup.workFolder, { recursive: true, mode: 0o700 })
  // One of its own: the process of the run before may still be ending, and removing what it had.
  const workFolder = mkdtempSync(join(setup.workFolder, 'work-'))

  const tokens = new Tokens(setup.signingKey)
  const router = new Router(new Guard(origin, pageOrigin, tokens), pageOrigin)
  const stops: (() => unknown)[] = []
  let announcedChallenge: string | undefined
  const context: ServiceContext = {
    origin,
    workFolder,
    account,
    tokens,
    getAnnouncedChallenge: () => announcedChallenge,
    onEnd: stop => void stops.push(stop),
  }
  for (const service of services) service(router, context)

  return {
    context,
    routes: router.list,
    accept: (connection: Socket) => void router.server.emit('connection', connection),
    announceChallenge(challenge: string) {
      announcedChallenge = challenge
    },
    async end() {
      const stopped = Promise.allSettled(stops.map(async stop => stop()))
      // First, too: a service that doesn't stop isn't waited for long, and must not leave a person's voice behind.
      await rm(workFolder, removal).catch(() => {})
      await stopped
      await rm(workFolder, removal)
    },
  }
}
