import type { StepFormat } from '../../../effects/SoundBlock'
import { application } from './application'
import { BLOCK_LENGTH, Buses } from './Buses'
import { hostClass } from './hostClass'
import { Component, ConnectionPoint, Controller, Processor, query } from './interfaces'
import { type Address, allocate, OK } from './native'
import { ParameterChanges } from './ParameterChanges'
import { collectState, offerState } from './stateStreams'
import type { Vst3Module } from './Vst3Module'

// Where the fields of the structures lie, in bytes.
const SETUP = { size: 24, mode: 0, longestBlock: 8, sampleRate: 16 }
const BLOCK = {
  size: 80,
  mode: 0,
  length: 8,
  inputCount: 12,
  outputCount: 16,
  inputs: 24,
  outputs: 32,
  changesIn: 40,
  changesOut: 48,
  context: 72,
}
const CONTEXT = { size: 112, flags: 0, sampleRate: 8, position: 16 }
const [REAL_TIME, OFFLINE] = [0, 2]
const IS_PLAYING = 2

type OnEdit = (id: number, value: number) => void

function performEdit(onEdit: OnEdit, id: number, value: number) {
  onEdit(id, value)
  return OK
}

const createEditHandler = hostClass<OnEdit>('editHandler', {
  beginEdit: ['int32', ['uint32'], () => OK],
  performEdit: ['int32', ['uint32', 'double'], performEdit],
  endEdit: ['int32', ['uint32'], () => OK],
  // Latency and state are looked at regularly.
  restartComponent: ['int32', ['int32'], () => OK],
})

/** One instance of an effect. Its component makes the sound and its controller the window; the host stands between. */
export class Vst3Effect {
  readonly name: string
  private readonly component: Address
  private readonly processor: Address
  private readonly controller: Address | null
  private readonly inputs: Buses
  private readonly outputs: Buses
  private readonly changesIn = new ParameterChanges()
  private readonly changesOut = new ParameterChanges()
  private readonly setup = allocate(SETUP.size)
  private readonly block = allocate(BLOCK.size)
  private readonly context = allocate(CONTEXT.size)
  /** Holds what comes in until it fills a block, and what came out of the last one. */
  private readonly gathered = [new Float32Array(BLOCK_LENGTH), new Float32Array(BLOCK_LENGTH)] as const
  private gatheredLength = 0
  private position = 0
  private isStarted = false

  /** `onEdit`: a parameter was changed in its window. */
  constructor(module: Vst3Module, onEdit: OnEdit) {
    const component = module.create(module.effectClassId, 'component')
    const isReady = component && Component.initialize(component, application.address) === OK
    const processor = isReady && query(component, 'processor')
    if (!component || !processor) throw new Error('It refuses to start.')
    this.name = module.name
    this.component = component
    this.processor = processor
    this.controller = query(component, 'controller') ?? createController(module, component)
    const handler = createEditHandler((id, value) => {
      this.changeParameter(id, value)
      onEdit(id, value)
    })
    if (this.controller) Controller.setEditHandler(this.controller, handler.address)
    this.showState(collectState(stream => Component.getState(component, stream)))
    this.inputs = new Buses(component, 'inputs')
    this.outputs = new Buses(component, 'outputs')
    if (!this.inputs.main.length || !this.outputs.main.length)
      throw new Error('It is not an effect for sound.')
    const { block } = this
    block.writeInt32LE(this.inputs.count, BLOCK.inputCount)
    block.writeInt32LE(this.outputs.count, BLOCK.outputCount)
    block.writeInt32LE(BLOCK_LENGTH, BLOCK.length)
    for (const field of ['inputs', 'outputs', 'changesIn', 'changesOut', 'context'] as const) {
      block.writeBigUInt64LE(this[field].address, BLOCK[field])
    }
  }

  get isMono(): boolean {
    return this.inputs.main.length === 1 && this.outputs.main.length === 1
  }

  /** With that of gathering whole blocks. */
  get latency(): number {
    return Processor.getLatency(this.processor) + BLOCK_LENGTH
  }

  get hasChanges(): boolean {
    return this.changesIn.queues.length > 0
  }

  /** Starting it again makes it forget what it has heard. */
  start({ sampleRate }: StepFormat, isOffline: boolean): void {
    const { component, processor, setup, context } = this
    if (this.isStarted) {
      Processor.setProcessing(processor, 0)
      Component.setActive(component, 0)
    }
    const mode = isOffline ? OFFLINE : REAL_TIME
    setup.writeInt32LE(mode, SETUP.mode)
    setup.writeInt32LE(BLOCK_LENGTH, SETUP.longestBlock)
    setup.writeDoubleLE(sampleRate, SETUP.sampleRate)
    this.block.writeInt32LE(mode, BLOCK.mode)
    context.writeUInt32LE(IS_PLAYING, CONTEXT.flags)
    context.writeDoubleLE(sampleRate, CONTEXT.sampleRate)
    this.position = 0
    this.gatheredLength = 0
    for (const samples of this.gathered) samples.fill(0)
    this.isStarted =
      Processor.setUp(processor, setup.address) === OK && Component.setActive(component, 1) === OK
    if (!this.isStarted) throw new Error(`It doesn't work at ${sampleRate} Hz.`)
    Processor.setProcessing(processor, 1)
  }

  /** Changes one or two channels of any length in place, however many the plug-in has. */
  process(left: Float32Array, right: Float32Array | null): void {
    const [gatheredLeft, gatheredRight] = this.gathered
    for (let index = 0; index < left.length; index++) {
      const at = this.gatheredLength++
      const sample = left[index]
      left[index] = gatheredLeft[at]
      gatheredLeft[at] = sample
      if (right) {
        const other = right[index]
        right[index] = gatheredRight[at]
        gatheredRight[at] = other
      }
      if (this.gatheredLength < BLOCK_LENGTH) continue
      this.processBlock(gatheredLeft, right && gatheredRight)
      this.gatheredLength = 0
    }
  }

  private processBlock(left: Float32Array, right: Float32Array | null): void {
    const [inLeft, inRight] = this.inputs.main
    const [outLeft, outRight = outLeft] = this.outputs.main
    inLeft.set(left)
    if (inRight) inRight.set(right ?? left)
    else if (right) average(left, right, inLeft)
    this.context.writeBigInt64LE(BigInt(this.position), CONTEXT.position)
    this.position += BLOCK_LENGTH
    const result = Processor.process(this.processor, this.block.address)
    this.changesIn.take()
    // Its meters.
    for (const { id, value } of this.changesOut.take()) {
      if (this.controller) Controller.setParameter(this.controller, id, value)
    }
    if (result !== OK) throw new Error('It refuses the sound.')
    if (right) {
      left.set(outLeft)
      right.set(outRight)
    } else average(outLeft, outRight, left)
  }

  changeParameter(id: number, value: number): void {
    this.changesIn.set(id, value)
  }

  /** A changed parameter reaches the component, and so the state, only with a block of sound. */
  takeChanges(): void {
    this.processBlock(new Float32Array(BLOCK_LENGTH), null)
  }

  /** The component's state, and behind a dot that of the controller, if it has one. */
  getState(): string {
    const { component, controller } = this
    const ofSound = collectState(stream => Component.getState(component, stream))
    const ofWindow = controller && collectState(stream => Controller.getState(controller, stream))
    return ofWindow ? `${ofSound}.${ofWindow}` : ofSound
  }

  setState(state: string): void {
    const { component, controller } = this
    const [ofSound, ofWindow] = state.split('.')
    this.changesIn.take()
    if (ofSound && !offerState(ofSound, stream => Component.setState(component, stream))) {
      console.warn(`The plug-in ${this.name} refuses the state that it was given.`)
      return
    }
    this.showState(ofSound)
    if (controller && ofWindow) offerState(ofWindow, stream => Controller.setState(controller, stream))
  }

  createView(): Address {
    const view = this.controller && BigInt(Controller.createView(this.controller, 'editor'))
    if (!view) throw new Error('It has no window.')
    return view
  }

  private showState(ofSound: string): void {
    const { controller } = this
    if (controller && ofSound) offerState(ofSound, stream => Controller.setComponentState(controller, stream))
  }
}

function createController(module: Vst3Module, component: Address): Address | null {
  const classId = allocate(16)
  if (Component.getControllerClassId(component, classId.address) !== OK) return null
  const controller = module.create(classId.address, 'controller')
  if (!controller || Controller.initialize(controller, application.address) !== OK) return null
  const [one, other] = [component, controller].map(half => query(half, 'connectionPoint'))
  if (one && other) {
    ConnectionPoint.connect(one, other)
    ConnectionPoint.connect(other, one)
  }
  return controller
}

function average(one: Float32Array, other: Float32Array, target: Float32Array): void {
  for (let index = 0; index < target.length; index++) target[index] = (one[index] + other[index]) / 2
}
