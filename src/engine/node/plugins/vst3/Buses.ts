import { Component } from './interfaces'
import { type Address, allocate, POINTER_SIZE } from './native'

const AUDIO = 0
const BUS_INFO = { size: 276, channelCount: 8 }
const BUS_BUFFERS = { size: 24, channelCount: 0, channels: 16 }
/** Some plug-ins stay dry, or fail, unless every block is exactly as long as announced and a power of two. */
export const BLOCK_LENGTH = 512

/** The inputs or the outputs of a plug-in. Only the first bus is on, but a plug-in may touch the side chains too. */
export class Buses {
  readonly count: number
  readonly address: Address
  /** The channels of the first bus. */
  readonly main: Float32Array[]

  constructor(component: Address, kind: 'inputs' | 'outputs') {
    const direction = kind === 'inputs' ? 0 : 1
    this.count = Component.getBusCount(component, AUDIO, direction)
    const buses = allocate(Math.max(1, this.count) * BUS_BUFFERS.size)
    const info = allocate(BUS_INFO.size)
    const channelsOfBuses = Array.from({ length: this.count }, (_, bus) => {
      Component.getBusInfo(component, AUDIO, direction, bus, info.address)
      Component.activateBus(component, AUDIO, direction, bus, bus === 0 ? 1 : 0)
      const length = info.readInt32LE(BUS_INFO.channelCount)
      const pointers = allocate(Math.max(1, length) * POINTER_SIZE)
      buses.writeInt32LE(length, bus * BUS_BUFFERS.size + BUS_BUFFERS.channelCount)
      buses.writeBigUInt64LE(pointers.address, bus * BUS_BUFFERS.size + BUS_BUFFERS.channels)
      return Array.from({ length }, (_, channel) => {
        const samples = allocate(BLOCK_LENGTH * Float32Array.BYTES_PER_ELEMENT)
        pointers.writeBigUInt64LE(samples.address, channel * POINTER_SIZE)
        return new Float32Array(samples.buffer, 0, BLOCK_LENGTH)
      })
    })
    this.address = buses.address
    this.main = channelsOfBuses[0] ?? []
  }
}
