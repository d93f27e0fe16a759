import { type HostObject, hostClass } from './hostClass'
import { type Address, bytesAt, OK, POINTER, writeInteger } from './native'

interface Change {
  id: number
  value: number
}

function getPoint({ value }: Change, _index: number, offsetTarget: Address, valueTarget: Address) {
  writeInteger(offsetTarget, 0)
  bytesAt(valueTarget, 8).writeDoubleLE(value)
  return OK
}

function addPoint(change: Change, _offset: number, value: number, indexTarget: Address) {
  change.value = value
  writeInteger(indexTarget, 0)
  return OK
}

const createQueue = hostClass<Change>('valueQueue', {
  getParameterId: ['uint32', [], ({ id }) => id],
  countPoints: ['int32', [], () => 1],
  getPoint: ['int32', ['int32', POINTER, POINTER], getPoint],
  addPoint: ['int32', ['int32', 'double', POINTER], addPoint],
})

function addQueue(changes: ParameterChanges, id: Address, indexTarget: Address) {
  const index = changes.set(bytesAt(id, 4).readUInt32LE(), 0)
  writeInteger(indexTarget, index)
  return changes.queues[index].address
}

const createList = hostClass<ParameterChanges>('parameterChanges', {
  count: ['int32', [], ({ queues }) => queues.length],
  getQueue: [POINTER, ['int32'], ({ queues }, index: number) => queues[index]?.address ?? 0],
  addQueue: [POINTER, [POINTER, POINTER], addQueue],
})

/** The parameters that change with one block of sound, on the way in or out. Of each, only the last value is kept. */
export class ParameterChanges {
  readonly queues: HostObject<Change>[] = []
  readonly address: Address = createList(this).address

  /** Gives the parameter's place in the list. */
  set(id: number, value: number): number {
    const index = this.queues.findIndex(({ data }) => data.id === id)
    if (index < 0) return this.queues.push(createQueue({ id, value })) - 1
    this.queues[index].data.value = value
    return index
  }

  /** Empties the list. */
  take(): Change[] {
    return this.queues.splice(0).map(queue => {
      queue.release()
      return queue.data
    })
  }
}
