import { hostClass } from './hostClass'
import { type Address, bytesAt, FALSE, OK, POINTER, writeInteger, writePointer } from './native'

interface Content {
  bytes: Buffer
  length: number
  position: number
}

function read(content: Content, target: Address, wanted: number, done: Address) {
  const count = Math.max(0, Math.min(wanted, content.length - content.position))
  if (count > 0) content.bytes.copy(bytesAt(target, count), 0, content.position)
  content.position += count
  writeInteger(done, count)
  return OK
}

function write(content: Content, source: Address, count: number, done: Address) {
  const end = content.position + count
  if (end > content.bytes.length) content.bytes = Buffer.concat([content.bytes], 2 * end)
  content.bytes.set(bytesAt(source, count), content.position)
  content.position = end
  content.length = Math.max(content.length, end)
  writeInteger(done, count)
  return OK
}

function seek(content: Content, distance: number, origin: number, answer: Address) {
  const position = Number(distance) + [0, content.position, content.length][origin]
  if (!(position >= 0)) return FALSE
  content.position = position
  return tell(content, answer)
}

function tell({ position }: Content, answer: Address) {
  if (answer) writePointer(answer, BigInt(position))
  return OK
}

const createStream = hostClass<Content>('stream', {
  read: ['int32', [POINTER, 'int32', POINTER], read],
  write: ['int32', [POINTER, 'int32', POINTER], write],
  seek: ['int32', ['int64', 'int32', POINTER], seek],
  tell: ['int32', [POINTER], tell],
})

/** What the call writes to a stream, as Base64; empty when it fails. */
export function collectState(call: (stream: Address) => number): string {
  const stream = createStream({ bytes: Buffer.alloc(0), length: 0, position: 0 })
  const result = call(stream.address)
  stream.release()
  return result === OK ? stream.data.bytes.toString('base64', 0, stream.data.length) : ''
}

/** Whether the call has taken it. */
export function offerState(state: string, call: (stream: Address) => number): boolean {
  const bytes = Buffer.from(state, 'base64')
  const stream = createStream({ bytes, length: bytes.length, position: 0 })
  const result = call(stream.address)
  stream.release()
  return result === OK
}
