// What a plug-in sees of the application: a name, and messages for its two halves to talk with.
import { type HostObject, hostClass, interfaceAt } from './hostClass'
import {
  type Address,
  bytesAt,
  copyOf,
  FALSE,
  free,
  type Memory,
  NO_INTERFACE,
  OK,
  POINTER,
  writeInteger,
  writePointer,
} from './native'
import { runLoop } from './runLoop'

interface Attributes {
  integers: Map<string, bigint>
  floats: Map<string, number>
  texts: Map<string, string>
  /** The plug-in is handed the bytes themselves, so they stay until the list ends. */
  binaries: [name: string, bytes: Memory, length: number][]
}

interface Message {
  id: Memory | null
  attributes: HostObject
}

function put<Value>(values: Map<string, Value>, name: string, value: Value) {
  values.set(name, value)
  return OK
}

function give<Value>(value: Value | undefined, write: (value: Value) => void) {
  if (value === undefined) return FALSE
  write(value)
  return OK
}

function writeWideText(target: Address, size: number, text: string) {
  if (size >= 2) bytesAt(target, size).write(`${text.slice(0, Math.floor(size / 2) - 1)}\0`, 'utf16le')
  return OK
}

function setBinary({ binaries }: Attributes, name: string, bytes: Address, length: number) {
  binaries.unshift([name, copyOf(bytesAt(bytes, length)), length])
  return OK
}

function getBinary({ binaries }: Attributes, name: string, bytesTarget: Address, lengthTarget: Address) {
  const found = binaries.find(([other]) => other === name)
  return give(found, ([, bytes, length]) => {
    writePointer(bytesTarget, bytes.address)
    writeInteger(lengthTarget, length)
  })
}

const createAttributes = hostClass<Attributes>(
  'attributes',
  {
    setInteger: [
      'int32',
      ['str', 'int64'],
      ({ integers }, name: string, value: number) => put(integers, name, BigInt(value)),
    ],
    getInteger: [
      'int32',
      ['str', POINTER],
      ({ integers }, name: string, target: Address) =>
        give(integers.get(name), value => bytesAt(target, 8).writeBigInt64LE(value)),
    ],
    setFloat: [
      'int32',
      ['str', 'double'],
      ({ floats }, name: string, value: number) => put(floats, name, value),
    ],
    getFloat: [
      'int32',
      ['str', POINTER],
      ({ floats }, name: string, target: Address) =>
        give(floats.get(name), value => bytesAt(target, 8).writeDoubleLE(value)),
    ],
    setText: ['int32', ['str', 'str16'], ({ texts }, name: string, text: string) => put(texts, name, text)],
    getText: [
      'int32',
      ['str', POINTER, 'uint32'],
      ({ texts }, name: string, target: Address, size: number) =>
        give(texts.get(name), text => writeWideText(target, size, text)),
    ],
    setBinary: ['int32', ['str', POINTER, 'uint32'], setBinary],
    getBinary: ['int32', ['str', POINTER, POINTER], getBinary],
  },
  {
    onEnd({ binaries }) {
      for (const [, bytes] of binaries) free(bytes)
    },
  },
)

function setId(message: Message, id: string | null) {
  if (message.id) free(message.id)
  message.id = id === null ? null : copyOf(Buffer.from(id))
}

const createMessage = hostClass<Message>(
  'message',
  {
    getId: [POINTER, [], ({ id }) => id?.address ?? 0],
    setId: ['void', ['str'], setId],
    getAttributes: [POINTER, [], ({ attributes }) => attributes.address],
  },
  {
    onEnd(message) {
      setId(message, null)
      message.attributes.release()
    },
  },
)

function createInstance(_: null, classId: Address, _interfaceId: Address, target: Address) {
  const wanted = interfaceAt(classId)
  if (wanted !== 'message' && wanted !== 'attributes') return NO_INTERFACE
  const attributes = createAttributes({
    integers: new Map(),
    floats: new Map(),
    texts: new Map(),
    binaries: [],
  })
  writePointer(target, (wanted === 'message' ? createMessage({ id: null, attributes }) : attributes).address)
  return OK
}

export const application = hostClass<null>(
  'application',
  {
    getName: ['int32', [POINTER], (_, target: Address) => writeWideText(target, 256, 'Verbolo')],
    createInstance: ['int32', [POINTER, POINTER, POINTER], createInstance],
  },
  { others: { runLoop } },
)(null)
