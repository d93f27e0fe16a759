import { createHmac, randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { isSame } from '../server/requestGuard'
import { createAddress, isOwnAddress, removeAddress } from './instanceAddress'
import { type InstanceRecord, publishRecord, readRecord, removeRecord } from './instanceRecord'

export interface SecondStart {
  args: string[]
  workingFolder: string
  data?: unknown
}

/** For an instance that is busy, or ends and gives its browser a moment to do so, too. After that it hangs. */
const longestWait = 30_000

/** Makes one process the only one for a folder, and brings it what later starts were given. */
export class InstanceLock {
  private readonly folder: string
  private readonly takeStart: (start: SecondStart) => boolean
  private held: { server: Server; record: InstanceRecord } | undefined

  /** `takeStart` hears of later starts. It answers false where this process is ending: they then wait for its place. */
  constructor(folder: string, takeStart: (start: SecondStart) => boolean) {
    this.folder = folder
    this.takeStart = takeStart
  }

  /** False when another process holds the lock and has received `start`. Fails when that process hangs. */
  async request(start: SecondStart): Promise<boolean> {
    if (this.held) return true
    const end = Date.now() + longestWait
    while (Date.now() < end) {
      const holder = readRecord(this.folder)
      if (!holder) {
        if (await this.claim()) return true
        continue
      }
      const outcome = isOwnAddress(holder.address) ? await deliver(holder, start) : 'gone'
      if (outcome === 'taken') return false
      if (outcome === 'later') await setTimeout(50)
      // In a folder that can't be changed, each start has to stand alone.
      else if (!this.remove(holder)) return true
    }
    throw new Error('Another instance neither answers nor ends.')
  }

  release() {
    if (!this.held) return
    this.held.server.close()
    this.remove(this.held.record)
    this.held = undefined
  }

  /** False when another start was quicker. */
  private async claim(): Promise<boolean> {
    const secret = randomBytes(32).toString('hex')
    const record = { name: randomBytes(12).toString('hex'), address: createAddress(), secret }
    const server = createServer(socket => this.receive(socket, secret))
    // First: a record whose address nobody listens at counts as left behind.
    await once(server.listen(record.address), 'listening')
    this.held = { server, record }
    if (publishRecord(this.folder, record) !== 'occupied') return true
    this.release()
    return false
  }

  private remove(record: InstanceRecord): boolean {
    removeAddress(record.address)
    return removeRecord(this.folder, record)
  }

  private receive(socket: Socket, secret: string) {
    const opening = `{"secret":"${secret}"`
    let text = ''
    socket.setEncoding('utf8')
    socket.on('error', () => {})
    socket.on('data', data => {
      text += data
      // On Windows anybody may ask, but only who knows the secret may write at length: it would fill the memory.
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

function deliver({ address, secret }: InstanceRecord, start: SecondStart) {
  return new Promise<'taken' | 'later' | 'gone'>(resolve => {
    const question = randomBytes(32).toString('hex')
    const send = (message: Message) => socket.write(`${JSON.stringify(message)}\n`)
    const socket = connect(address, () => send({ question }))
    const finish: typeof resolve = outcome => {
      socket.destroy()
      resolve(outcome)
    }
    socket.setEncoding('utf8')
    socket.setTimeout(longestWait, () => finish('later'))
    socket.once('data', proof => {
      // A stranger can have the address only because the instance has let go of it.
      if (!isSame(String(proof), prove(secret, question))) return finish('gone')
      socket.once('data', answer => finish(String(answer) === taken ? 'taken' : 'later'))
      send({ secret, start })
    })
    socket.once('end', () => finish('later'))
    socket.on('error', ({ code }: NodeJS.ErrnoException) =>
      finish(code === 'ENOENT' || code === 'ECONNREFUSED' ? 'gone' : 'later'),
    )
  })
}

function parse(text: string): Message | undefined {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
