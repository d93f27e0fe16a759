/**
 * Values as they cross between the main process and a page: JSON, with marks for what JSON can't hold. Bytes follow
 * the text when `buffers` is given, and stand inside it otherwise.
 */
const mark = '$shell'

export function encode(value: unknown, buffers?: Uint8Array[]): string {
  return JSON.stringify(pack(value, buffers, []))
}

export function decode(text: string, buffers: Uint8Array<ArrayBuffer>[] = []): unknown {
  // Most messages hold no marks: they need no second walk.
  return text.includes(mark) ? unpack(JSON.parse(text), buffers) : JSON.parse(text)
}

function pack(value: unknown, buffers: Uint8Array[] | undefined, parents: object[]): unknown {
  switch (typeof value) {
    case 'undefined':
      return { [mark]: 'undefined' }
    case 'number':
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : { [mark]: 'number', value: numberName(value) }
    case 'bigint':
      return { [mark]: 'bigint', value: String(value) }
    case 'function':
    case 'symbol':
      throw new TypeError(`A ${typeof value} can't be sent to another process.`)
    case 'object':
      return value === null ? null : packObject(value, buffers, parents)
    default:
      return value
  }
}

function packObject(value: object, buffers: Uint8Array[] | undefined, parents: object[]): unknown {
  if (parents.includes(value))
    throw new TypeError("A value that contains itself can't be sent to another process.")
  parents.push(value)
  const packOne = (item: unknown) => pack(item, buffers, parents)
  const packed = packKind(value, packOne, buffers)
  parents.pop()
  return packed
}

function packKind(
  value: object,
  packOne: (item: unknown) => unknown,
  buffers: Uint8Array[] | undefined,
): unknown {
  if (Array.isArray(value)) return Array.from(value, packOne)
  if (value instanceof Date) return { [mark]: 'date', value: value.getTime() }
  if (value instanceof Map) return { [mark]: 'map', value: [...value].map(packOne) }
  if (value instanceof Set) return { [mark]: 'set', value: [...value].map(packOne) }
  if (value instanceof Error) {
    const { name, message, stack } = value
    // An error's own fields, such as the code of a failed file access, tell its receiver what to do.
    return { [mark]: 'error', name, message, stack, value: packFields(value, packOne) }
  }
  if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer) return packBytes(value, buffers)
  const fields = packFields(value, packOne)
  return mark in value ? { [mark]: 'object', value: Object.entries(fields) } : fields
}

function packFields(value: object, packOne: (item: unknown) => unknown): Record<string, unknown> {
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, packOne(item)]))
}

const arrayKinds = {
  Float32Array,
  Float64Array,
  Int8Array,
  Int16Array,
  Int32Array,
  Uint16Array,
  Uint32Array,
  BigInt64Array,
  BigUint64Array,
}

function packBytes(value: ArrayBufferView | ArrayBuffer, buffers: Uint8Array[] | undefined) {
  const bytes =
    value instanceof ArrayBuffer
      ? new Uint8Array(value)
      : new Uint8Array(value.buffer, value.byteOffset, value.byteLength)
  const kind =
    value.constructor.name in arrayKinds || value instanceof ArrayBuffer ? value.constructor.name : 'bytes'
  return buffers
    ? { [mark]: 'buffer', kind, value: buffers.push(bytes) - 1 }
    : { [mark]: 'base64', kind, value: toBase64(bytes) }
}

function unpack(value: unknown, buffers: Uint8Array<ArrayBuffer>[]): unknown {
  if (typeof value !== 'object' || value === null) return value
  const unpackOne = (item: unknown) => unpack(item, buffers)
  if (Array.isArray(value)) return value.map(unpackOne)
  const record = value as Record<string, unknown>
  if (!(mark in record)) {
    for (const key of Object.keys(record)) record[key] = unpackOne(record[key])
    return record
  }

  const content = record.value
  switch (record[mark]) {
    case 'undefined':
      return undefined
    case 'number':
      return Number(content)
    case 'bigint':
      return BigInt(content as string)
    case 'date':
      return new Date(content as number)
    case 'map':
      return new Map((content as unknown[]).map(unpackOne) as [unknown, unknown][])
    case 'set':
      return new Set((content as unknown[]).map(unpackOne))
    case 'error':
      return Object.assign(makeError(record), unpackOne(content))
    case 'object':
      return Object.fromEntries((content as [string, unknown][]).map(([key, item]) => [key, unpackOne(item)]))
    case 'buffer':
      return viewAs(record.kind as string, buffers[content as number]!)
    case 'base64':
      return viewAs(record.kind as string, fromBase64(content as string))
    default:
      throw new TypeError('The message was written by another version.')
  }
}

function makeError({ name, message, stack }: Record<string, unknown>): Error {
  const error = new Error(message as string)
  return Object.defineProperties(error, {
    name: { value: name, configurable: true, writable: true },
    stack: { value: stack, configurable: true, writable: true },
  })
}

function viewAs(kind: string, bytes: Uint8Array<ArrayBuffer>): unknown {
  if (kind === 'bytes') return bytes
  // Wider numbers need a start that their size divides.
  const { buffer } = bytes.byteLength === bytes.buffer.byteLength ? bytes : bytes.slice()
  return kind === 'ArrayBuffer' ? buffer : new arrayKinds[kind as keyof typeof arrayKinds](buffer)
}

const numberName = (value: number) => (Object.is(value, -0) ? '-0' : String(value))

function toBase64(bytes: Uint8Array): string {
  let text = ''
  for (let start = 0; start < bytes.length; start += 0x8000) {
    text += String.fromCharCode(...bytes.subarray(start, start + 0x8000))
  }
  return btoa(text)
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const signs = atob(text)
  const bytes = new Uint8Array(signs.length)
  // `Uint8Array.from` would first make a list of all signs, which takes many times as long.
  for (let index = 0; index < bytes.length; index++) bytes[index] = signs.charCodeAt(index)
  return bytes
}
