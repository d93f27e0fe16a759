// The interfaces of VST3 as far as this host uses them: their ids, and the places of the plug-in's functions.
import { type Address, allocate, copyOf, method, OK, POINTER, POINTER_SIZE } from './native'

export const interfaceIds = {
  unknown: '0000000000000000c000000000000046',
  factoryWithContext: '4555a2abc1234e579b12291036878931',
  component: 'e831ff31f2d54301928ebbee25697802',
  processor: '42043f99b7da453ca569e79d9aaec33d',
  controller: 'dcd7bbe37742448da874aacc979c759e',
  connectionPoint: '70a4156f6e6e4026989148bfaa60d8d1',
  application: '58e595ccdb2d49698b6aaf8c36a664e5',
  editHandler: '93a0bea30bd045db8e890b0cc1e46ac6',
  stream: 'c3bf6ea2309947529b6bf9901ee33e9b',
  message: '936f033bc6c047dbbb0882f813c1e613',
  attributes: '1e5f0aebcc7f4533a254401138ad5ee4',
  parameterChanges: 'a47796630bb64a56b44384a8466feb9d',
  valueQueue: '01263a18ed074f6f98c9d3564686f9ba',
  frame: '367faf01afa946938d4da2a0ed0882a3',
  runLoop: '18c3536697764f1a9c5b83857a871389',
}

export type InterfaceName = keyof typeof interfaceIds

export const Unknown = {
  queryInterface: method(0, 'int32', POINTER, POINTER),
  retain: method(1, 'uint32'),
  release: method(2, 'uint32'),
}

export const Factory = {
  countClasses: method(4, 'int32'),
  getClassInfo: method(5, 'int32', 'int32', POINTER),
  createInstance: method(6, 'int32', POINTER, POINTER, POINTER),
  setHostContext: method(9, 'int32', POINTER),
}

export const Component = {
  initialize: method(3, 'int32', POINTER),
  getControllerClassId: method(5, 'int32', POINTER),
  getBusCount: method(7, 'int32', 'int32', 'int32'),
  getBusInfo: method(8, 'int32', 'int32', 'int32', 'int32', POINTER),
  activateBus: method(10, 'int32', 'int32', 'int32', 'int32', 'uint8'),
  setActive: method(11, 'int32', 'uint8'),
  setState: method(12, 'int32', POINTER),
  getState: method(13, 'int32', POINTER),
}

export const Processor = {
  getLatency: method(6, 'uint32'),
  setUp: method(7, 'int32', POINTER),
  setProcessing: method(8, 'int32', 'uint8'),
  process: method(9, 'int32', POINTER),
}

export const Controller = {
  initialize: method(3, 'int32', POINTER),
  setComponentState: method(5, 'int32', POINTER),
  setState: method(6, 'int32', POINTER),
  getState: method(7, 'int32', POINTER),
  setParameter: method(15, 'int32', 'uint32', 'double'),
  setEditHandler: method(16, 'int32', POINTER),
  createView: method(17, POINTER, 'str'),
}

export const ConnectionPoint = { connect: method(3, 'int32', POINTER) }

export const View = {
  supportsPlatform: method(3, 'int32', 'str'),
  attach: method(4, 'int32', POINTER, 'str'),
  remove: method(5, 'int32'),
  getSize: method(9, 'int32', POINTER),
  onSize: method(10, 'int32', POINTER),
  setFrame: method(12, 'int32', POINTER),
}

export const EventHandler = { onReadable: method(3, 'void', 'int32') }
export const TimerHandler = { onTimer: method(3, 'void') }

const answer = allocate(POINTER_SIZE)

/** Runs a call that is given an interface's id and hands out an object. Null when it has none. */
export function obtain(name: InterfaceName, call: (id: Address, object: Address) => number): Address | null {
  answer.fill(0)
  const result = call(copyOf(Buffer.from(interfaceIds[name], 'hex')).address, answer.address)
  return (result === OK && answer.readBigUInt64LE()) || null
}

export const query = (object: Address, name: InterfaceName) =>
  obtain(name, (...args) => Unknown.queryInterface(object, ...args))
