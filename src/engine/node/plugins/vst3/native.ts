// Memory and calls across the border to native code, for 64-bit Linux. A plug-in's object is a pointer to a pointer to
// a table of functions, each of which takes the object first.
import koffi from 'koffi'

export type Address = bigint
/** Memory that the garbage collector neither moves nor frees. */
export type Memory = Buffer & { readonly address: Address }

export const POINTER = 'uintptr_t'
export const POINTER_SIZE = 8
export const OK = 0
export const FALSE = 1
export const NO_INTERFACE = -1

export const bytesAt = (address: Address | number, length: number): Buffer =>
  length > 0 ? Buffer.from(koffi.view(BigInt(address), length)) : Buffer.alloc(0)

export function allocate(length: number): Memory {
  const address = koffi.address(koffi.alloc('uint8', length))
  return Object.assign(bytesAt(address, length).fill(0), { address })
}

export const free = (memory: Memory) => koffi.free(memory.address)

/** With a zero behind it, as a text needs. */
export function copyOf(bytes: Uint8Array): Memory {
  const memory = allocate(bytes.length + 1)
  memory.set(bytes)
  return memory
}

const readPointer = (address: Address): Address => bytesAt(address, POINTER_SIZE).readBigUInt64LE()

export function writePointer(address: Address | number, value: Address): void {
  bytesAt(address, POINTER_SIZE).writeBigUInt64LE(value)
}

/** Callers pass null for what they don't want to know. */
export function writeInteger(address: Address | number, value: number): void {
  if (address) bytesAt(address, 4).writeInt32LE(value)
}

export const readText = (bytes: Buffer) => bytes.toString().split('\0')[0]

export const signature = (result: string, parameters: string[]) =>
  koffi.proto(result, [POINTER, ...parameters])

/** The function at that place of an object's table. */
export function method(place: number, result: string, ...parameters: string[]) {
  const type = signature(result, parameters)
  return (object: Address, ...args: unknown[]): number =>
    koffi.call(readPointer(readPointer(object) + BigInt(place * POINTER_SIZE)), type, object, ...args)
}

/** Also when this process hangs, and so can't notice that its parent is gone. */
export function endWithParent(): void {
  const [SET_SIGNAL_AT_PARENTS_DEATH, KILL] = [1, 9]
  koffi.load('libc.so.6').func('prctl', 'int', ['int', 'ulong'])(SET_SIGNAL_AT_PARENTS_DEATH, KILL)
}
