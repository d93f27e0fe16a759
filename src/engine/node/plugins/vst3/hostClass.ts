import koffi from 'koffi'
import { type InterfaceName, interfaceIds } from './interfaces'
import {
  type Address,
  allocate,
  bytesAt,
  free,
  type Memory,
  NO_INTERFACE,
  OK,
  POINTER,
  POINTER_SIZE,
  signature,
  writePointer,
} from './native'

/** An object of ours that a plug-in can call. It lives until all who hold it have released it. */
export interface HostObject<Data = unknown> {
  readonly address: Address
  readonly data: Data
  retain(): number
  release(): number
}

type Method<Data> = [result: string, parameters: string[], run: (data: Data, ...args: never[]) => unknown]

interface ClassOptions<Data> {
  /** The objects that stand in for further interfaces. */
  others?: Partial<Record<InterfaceName, HostObject>>
  onEnd?(data: Data): void
}

export const interfaceAt = (id: Address) => {
  const text = bytesAt(id, 16).toString('hex')
  return (Object.keys(interfaceIds) as InterfaceName[]).find(name => interfaceIds[name] === text)
}

/**
 * Gives the function that makes objects of an interface. `methods` stand in the order of its table. All objects share
 * that table, because only some thousand callbacks can exist at a time.
 */
export function hostClass<Data>(
  name: InterfaceName,
  methods: Record<string, Method<Data>>,
  { others = {}, onEnd }: ClassOptions<Data> = {},
): (data: Data) => HostObject<Data> {
  const objects = new Map<Address, HostObject<Data>>()
  const queryInterface = (object: HostObject, id: Address, answer: Address) => {
    const wanted = interfaceAt(id)
    const found = wanted === name || wanted === 'unknown' ? object : wanted && others[wanted]
    found?.retain()
    writePointer(answer, found?.address ?? 0n)
    return found ? OK : NO_INTERFACE
  }
  const entries: Method<HostObject<Data>>[] = [
    ['int32', [POINTER, POINTER], queryInterface],
    ['uint32', [], object => object.retain()],
    ['uint32', [], object => object.release()],
    ...Object.values(methods).map(
      ([result, parameters, run]): Method<HostObject<Data>> => [
        result,
        parameters,
        (object, ...args) => run(object.data, ...args),
      ],
    ),
  ]
  const table = allocate(entries.length * POINTER_SIZE)
  for (const [place, [result, parameters, run]] of entries.entries()) {
    const callback = (self: Address, ...args: never[]) => run(objects.get(BigInt(self))!, ...args)
    const type = koffi.pointer(signature(result, parameters))
    table.writeBigUInt64LE(koffi.register(callback, type), place * POINTER_SIZE)
  }

  return data => {
    const memory: Memory = allocate(POINTER_SIZE)
    memory.writeBigUInt64LE(table.address)
    let holders = 1
    const release = () => {
      if (--holders > 0) return holders
      objects.delete(memory.address)
      free(memory)
      onEnd?.(data)
      return 0
    }
    const object = { address: memory.address, data, retain: () => ++holders, release }
    objects.set(memory.address, object)
    return object
  }
}
