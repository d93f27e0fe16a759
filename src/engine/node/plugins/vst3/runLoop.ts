import koffi from 'koffi'
import { hostClass } from './hostClass'
import { EventHandler, TimerHandler } from './interfaces'
import { type Address, OK, POINTER } from './native'

/** For each of a plug-in's handlers, what ends its calls. One handler may watch several files. */
type Watches = Map<Address, (() => void)[]>

const files: Watches = new Map()
const timers: Watches = new Map()

function add(watches: Watches, handler: Address, stop: () => void) {
  watches.set(BigInt(handler), [...(watches.get(BigInt(handler)) ?? []), stop])
  return OK
}

function remove(watches: Watches, handler: Address) {
  for (const stop of watches.get(BigInt(handler)) ?? []) stop()
  watches.delete(BigInt(handler))
  return OK
}

function watchFile(_: null, handler: Address, file: number) {
  const watch = koffi.node.poll(file, () => EventHandler.onReadable(BigInt(handler), file))
  return add(files, handler, () => watch.close())
}

function startTimer(_: null, handler: Address, milliseconds: number) {
  const timer = setInterval(() => TimerHandler.onTimer(BigInt(handler)), Number(milliseconds))
  return add(timers, handler, () => clearInterval(timer))
}

/** Linux has no loop of events that all programs share, so a plug-in's window borrows that of this process. */
export const runLoop = hostClass<null>('runLoop', {
  watchFile: ['int32', [POINTER, 'int32'], watchFile],
  unwatchFiles: ['int32', [POINTER], (_, handler: Address) => remove(files, handler)],
  startTimer: ['int32', [POINTER, 'uint64'], startTimer],
  stopTimer: ['int32', [POINTER], (_, handler: Address) => remove(timers, handler)],
})(null)
