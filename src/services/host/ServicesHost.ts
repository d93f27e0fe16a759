import { once } from 'node:events'
import { type AddressInfo, createServer, type Server } from 'node:net'
import { ServicesProcess } from './ServicesProcess'
import { createSetup, type ServicesSetup, type SetupOptions } from './ServicesSetup'

/**
 * The main process's side of the services. It keeps the port and hands each connection, unread, to their process.
 * When that dies its connections break, and the next one starts another.
 */
export class ServicesHost {
  readonly setup: ServicesSetup
  private readonly listener: Server
  private running: ServicesProcess | undefined

  static async start(options: SetupOptions): Promise<ServicesHost> {
    const listener = createServer({ pauseOnConnect: true, noDelay: true }).listen(0, '127.0.0.1')
    await once(listener, 'listening')
    return new ServicesHost(listener, createSetup((listener.address() as AddressInfo).port, options))
  }

  private constructor(listener: Server, setup: ServicesSetup) {
    this.listener = listener
    this.setup = setup
    listener.on('connection', connection => this.getProcess().hand(connection))
    listener.on('error', error => console.error('The services missed a connection', error))
    this.getProcess()
  }

  get processId(): number | undefined {
    return this.running?.child.pid
  }

  /** Lets the one sign-in with this challenge through. */
  announceChallenge(challenge: string) {
    this.getProcess().send({ type: 'challenge', challenge })
  }

  /** Not needed when this process ends: theirs notices that by itself. */
  async close() {
    this.listener.close()
    await this.running?.end()
  }

  private getProcess(): ServicesProcess {
    if (!this.running?.isAlive) this.running = new ServicesProcess(this.setup)
    return this.running
  }
}
