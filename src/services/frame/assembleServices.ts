import { mkdirSync, rmSync } from 'node:fs'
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
  const { origin, pageOrigin, account, shortcuts } = setup
  const workFolder = prepareWorkFolder(setup.workFolder)

  const tokens = new Tokens(setup.signingKey)
  const router = new Router(new Guard(origin, pageOrigin, tokens), pageOrigin)
  const stops: (() => unknown)[] = []
  let announcedChallenge: string | undefined
  const context: ServiceContext = {
    origin,
    workFolder,
    account,
    shortcuts,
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

function prepareWorkFolder(parent: string): string {
  // One of its own: the process of the run before may still be ending, and removing what it had.
  const folder = join(parent, String(process.pid))
  for (const step of [
    () => rmSync(parent, removal),
    () => mkdirSync(folder, { recursive: true, mode: 0o700 }),
  ]) {
    try {
      step()
    } catch (error) {
      // A full disk or a locked file may cost an upload, but must not keep the user from signing in.
      console.error('Unable to prepare the folder for uploads', error)
    }
  }
  return folder
}
