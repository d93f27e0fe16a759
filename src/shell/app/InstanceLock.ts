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
  private readonly canShowWindows: boolean
  private held: { server: Server; record: InstanceRecord } | undefined
  private receiver: InstanceRecord | undefined

  /** `takeStart` hears of later starts. It answers false where it can take none now: they then come again. */
  constructor(folder: string, takeStart: (start: SecondStart) => boolean, canShowWindows = true) {
    this.folder = folder
    this.takeStart = takeStart
    this.canShowWindows = canShowWindows
  }

  /** Whether the process that has received a start from here has a display. */
  get receiverShowsWindows(): boolean {
    return this.receiver?.canShowWindows ?? true
  }

  /** False when another process holds the lock and has received `start`. Fails when that process hangs. */
  async request(start: SecondStart): Promise<boolean> {
    return this.held !== undefined || !(await this.findHolder(start, () => this.claim()))
  }

  /** As `request`, without ever taking the lock. True when its holder has received `start`. */
  handOver(start: SecondStart): Promise<boolean> {
    return this.findHolder(start, async () => true)
  }

  /** Of the process that has received a start from here, or else the one that holds the lock now. */
  async whenOtherEnds(): Promise<void> {
    const other = this.receiver ?? readRecord(this.folder)
    while (other && isOwnAddress(other.address) && (await stayConnected(other)) !== 'gone')
      await setTimeout(50)
  }

  release() {
    if (!this.held) return
    this.held.server.close()
    this.remove(this.held.record)
    this.held = undefined
  }

  /** True when one has received `start`. While there is none, `whenVacant` tells whether the search is over. */
  private async findHolder(start: SecondStart, whenVacant: () => Promise<boolean>): Promise<boolean> {
    const end = Date.now() + longestWait
    while (Date.now() < end) {
      const holder = readRecord(this.folder)
      if (!holder) {
        if (await whenVacant()) return false
        continue
      }
      const outcome = isOwnAddress(holder.address) ? await deliver(holder, start) : 'gone'
      if (outcome === 'taken') {
        this.receiver = holder
        return true
      }
      if (outcome === 'later') await setTimeout(50)
      // In a folder that can't be changed, each start has to stand alone.
      else if (!this.remove(holder)) return false
    }
    throw new Error('Another instance neither answers nor ends.')
  }

  /** False when another start was quicker. */
  private async claim(): Promise<boolean> {
    const secret = randomBytes(32).toString('hex')
    const name = randomBytes(12).toString('hex')
    const record = { name, address: createAddress(), secret, canShowWindows: this.canShowWindows }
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
    socket.on('error', error => finish(interpret(error)))
  })
}

/** The system ends the connection with the process, even a killed one whose id lingers until its parent asks. */
function stayConnected({ address }: InstanceRecord) {
  return new Promise<'later' | 'gone'>(resolve => {
    connect(address)
      .on('error', error => resolve(interpret(error)))
      .on('close', () => resolve('later'))
      .resume()
  })
}

const interpret = ({ code }: NodeJS.ErrnoException) =>
  code === 'ENOENT' || code === 'ECONNREFUSED' ? 'gone' : 'later'

function parse(text: string): Message | undefined {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
