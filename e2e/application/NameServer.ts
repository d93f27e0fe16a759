import { createSocket, type Socket } from 'node:dgram'
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'

/** Knows no name, and notes which were asked for. Only an administrator can open one. */
export class NameServer {
  readonly heard = new Set<string>()
  private readonly socket: Socket

  static async open(): Promise<NameServer> {
    const socket = createSocket('udp4')
    const server = new NameServer(socket)
    // The port is always the same, so each process has an address of its own.
    socket.bind(53, `127.53.${(process.pid >> 8) % 256}.${process.pid % 256}`)
    await once(socket, 'listening')
    return server
  }

  private constructor(socket: Socket) {
    this.socket = socket
    socket.on('message', (question, { port, address }) => {
      this.heard.add(readName(question))
      const answer = Buffer.from(question)
      // A response to a recursive question: there is no such name.
      answer.writeUInt16BE(0x8183, 2)
      socket.send(answer, port, address)
    })
  }

  /** The program and its arguments that start another one in a world where all names are asked for here. */
  wrap(settingsFile: string, ...command: string[]): string[] {
    writeFileSync(settingsFile, `nameserver ${this.socket.address().address}\n`)
    const script = 'mount --bind "$0" /etc/resolv.conf && exec "$@"'
    return ['unshare', '--mount', 'sh', '-c', script, settingsFile, ...command]
  }

  close(): void {
    this.socket.close()
  }
}

/** Behind a header of 12 bytes stand the parts of the name, each after its length. */
function readName(question: Buffer): string {
  const parts: string[] = []
  for (let position = 12; question[position]; position += 1 + question[position]!)
    parts.push(question.toString('latin1', position + 1, position + 1 + question[position]!))
  return parts.join('.')
}
