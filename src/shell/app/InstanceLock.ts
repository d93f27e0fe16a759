import { createHash, createHmac, randomBytes } from 'node:crypto'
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

/** An instance that ends gives its browser a moment to do so, too. */
const longestWaitForPlace = 10_000

/** Makes one process the only one for a folder, and brings it what later starts were given. */
export class InstanceLock {
  private readonly folder: string
  private readonly takeStart: (start: SecondStart) => boolean
  private server: Server | undefined

  /** `takeStart` hears of later starts. It answers false where this process is ending: they then wait for its place. */
  constructor(folder: string, takeStart: (start: SecondStart) => boolean) {
    this.folder = folder
    this.takeStart = takeStart
  }

  /** False when another process holds the lock: it has then received `start`. */
  async request(start: SecondStart): Promise<boolean> {
    if (this.server) return true
    const secret = readSecret(this.folder)
    const address = getAddress(secret)
    const end = Date.now() + longestWaitForPlace
    while (Date.now() < end) {
      this.server = await listen(address, socket => this.receive(socket, secret))
      if (this.server) return true
      if (await deliver(address, secret, start)) return false
      await setTimeout(50)
    }
    throw new Error('Another instance neither answers nor ends.')
  }

  release() {
    this.server?.close()
    this.server = undefined
  }

  private receive(socket: Socket, secret: string) {
    const opening = `{"secret":"${secret}"`
    let text = ''
    socket.setEncoding('utf8')
    socket.on('error', () => {})
    socket.on('data', data => {
      text += data
      // Anybody may ask, but only who knows the secret may write at length: it would fill the memory.
      if (text.length > longestQuestion && !isSame(text.slice(0, opening.length), opening)) {
        socket.destroy()
        return
      }
      if (!text.endsWith('\n')) return
      // Strangers write what they like: even turning a value into text could throw, and end the application.
      const { question, secret: given, start } = parse(text) ?? {}
      text = ''
      if (typeof question === 'string') socket.write(prove(secret, question))
      else if (start && typeof given === 'string' && isSame(given, secret))
        socket.end(this.takeStart(start) ? taken : 'ending')
      else socket.destroy()
    })
  }
}

const taken = 'taken'
const longestQuestion = 200

/** A later start first asks for a proof that its own user listens, then tells what it was given. */
interface Message {
  question?: string
  secret?: string
  start?: SecondStart
}

const prove = (secret: string, question: string) =>
  createHmac('sha256', secret).update(question).digest('hex')

/** Other users of the machine may reach the address, but not read this file. */
function readSecret(folder: string): string {
  const file = join(folder, 'instance-key')
  const secret = randomBytes(32).toString('hex')
  // Written beside, so that two first starts agree on one whole text.
  const beside = `${file}-${process.pid}`
  try {
    if (existsSync(file)) return readFileSync(file, 'utf8')
    // All that the application keeps lies here.
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    writeFileSync(beside, secret, { mode: 0o600, flush: true })
    linkSync(beside, file)
    return secret
  } catch (error) {
    // In a folder that takes no files, each start has to stand alone.
    return (error as NodeJS.ErrnoException).code === 'EEXIST' ? readFileSync(file, 'utf8') : secret
  } finally {
    rmSync(beside, { force: true })
  }
}

/** Nobody else can take the place in advance: the name follows from the secret. */
export function getAddress(secret: string): string {
  const name = `instance-${createHash('sha256').update(secret).digest('hex').slice(0, 24)}`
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

/** False when nobody has taken the start. */
function deliver(address: string, secret: string, start: SecondStart): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const question = randomBytes(32).toString('hex')
    const send = (message: Message) => socket.write(`${JSON.stringify(message)}\n`)
    const socket = connect(address, () => send({ question }))
    socket.setEncoding('utf8')
    socket.setTimeout(longestWaitForInstance, () => finish(true))
    socket.once('data', proof => {
      if (!isSame(String(proof), prove(secret, question))) {
        socket.destroy()
        return reject(new Error('A strange program has taken the place of the running instance.'))
      }
      socket.once('data', answer => finish(String(answer) === taken))
      send({ secret, start })
    })
    socket.once('end', () => finish(false))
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
