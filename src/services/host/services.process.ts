// The services' process. It lives as long as its line to the main process, which also breaks when that is killed.
import type { Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { assembleServices } from '../frame/assembleServices'
import { services } from '../services'
import { endGroup } from './processGroup'
import type { HostMessage } from './ServicesSetup'

const longestEndInMilliseconds = 2000

let running: ReturnType<typeof assembleServices> | undefined

// Nobody reads them once the main process is gone.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})

process.on('message', (message: HostMessage, connection?: Socket) => {
  if (message.type === 'setup') running = assembleServices(message.setup, services)
  else if (message.type === 'challenge') running!.announceChallenge(message.challenge)
  else {
    if (connection) running!.accept(connection)
    process.send!('taken', () => {})
  }
})

process.on('disconnect', end)
if (!process.connected) await end()

async function end() {
  await Promise.race([running?.end(), setTimeout(longestEndInMilliseconds)]).catch(console.error)
  // A plain exit would wait for a thread that is deep in a model's work.
  endGroup(process.pid)
  process.exit()
}
