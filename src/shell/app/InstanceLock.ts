import { createHash, randomBytes } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { isSame } from '../server/requestGuard'

export interface SecondStart {
  args: string[]
  workingFolder: string
  data?: unknown
}

/** A running instance that doesn't answer by then hangs; it still is the one instance. */
const longestWaitForInstance = 5000

/** Makes one process the only one for a folder, and brings it what later starts were given. */
export class InstanceLock {
  private readonly folder: string
  private readonly onSecondStart: (start: SecondStart) => void
  private server: Server | undefined

  constructor(folder: string, onSecondStart: (start: SecondStart) => void) {
    this.folder = folder
    this.onSecondStart = onSecondStart
  }

  /** False when another process holds the lock: it has then received `start`. */
  async request(start: SecondStart): Promise<boolean> {
    if (this.server) return true
    mkdirSync(this.folder, { recursive: true })
    const secret = readSecret(join(this.folder, 'instance-key'))
    // The holder may end while we speak to it; its place is free then.
    for (let attempt = 0; attempt < 40; attempt++) {
      this.server = await listen(getAddress(this.folder), socket => this.receive(socket, secret))
      if (this.server) return true
      if (await deliver(getAddress(this.folder), { secret, start })) return false
      await setTimeout(50)
    }
    throw new Error('Another instance neither answers nor ends.')
  }

  release() {
    this.server?.close()
    this.server = undefined
  }

  private receive(socket: Socket, secret: string) {
    let text = ''
    socket.setEncoding('utf8')
    socket.on('error', () => {})
    socket.on('data', data => {
      text += data
      if (!text.endsWith('\n')) return
      const message = parse(text)
      if (!message || !isSame(String(message.secret), secret)) {
        socket.destroy()
        return
      }
      socket.end('taken')
      this.onSecondStart(message.start)
    })
  }
}

interface Message {
  secret: string
  start: SecondStart
}

/** Other users of the machine may reach the address, but not read this file. */
function readSecret(file: string): string {
  if (existsSync(file)) return readFileSync(file, 'utf8')
  // Written beside, so that two first starts agree on one whole text.
  const beside = `${file}-${process.pid}`
  writeFileSync(beside, randomBytes(32).toString('hex'), { mode: 0o600 })
  try {
    linkSync(beside, file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  } finally {
    rmSync(beside)
  }
  return readFileSync(file, 'utf8')
}

function getAddress(folder: string): string {
  const name = `instance-${createHash('sha256').update(folder).digest('hex').slice(0, 24)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  // These names end with their process. Elsewhere a file stays behind when a process is killed.
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), name)
}

function listen(address: string, onConnection: (socket: Socket) => void): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer(onConnection)
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(undefined) : reject(error),
    )
    server.listen(address, () => resolve(server))
  })
}

function deliver(address: string, message: Message): Promise<boolean> {
  return new Promise(resolve => {
    const socket = connect(address, () => socket.write(`${JSON.stringify(message)}\n`))
    socket.setTimeout(longestWaitForInstance, () => finish(true))
    socket.once('data', () => finish(true))
    socket.once('end', () => finish(true))
    socket.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'ECONNREFUSED' && !address.startsWith('\0')) rmSync(address, { force: true })
      finish(false)
    })
    function finish(isDelivered: boolean) {
      socket.destroy()
      resolve(isDelivered)
    }
  })
}

function parse(text: string): Message | undefined {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
