import createModule, { type RnnoiseModule } from '@jitsi/rnnoise-wasm/dist/rnnoise-sync.js'
import { Delay } from './Delay'
import { Ramp } from './Gain'
import { meanSquare } from './levels'

/** The network knows only 48 kHz, and takes 10 ms at a time. */
export const NETWORK_FRAME = 480
export const NETWORK_DELAY_IN_FRAMES = 2
const FORMAT = { sampleRate: 48_000, stepLength: NETWORK_FRAME, channelCount: 1 }
/** It was trained on the numbers of 16-bit sound. */
const SCALE = 32_768
/** Of the high pass that the network begins with. */
const FEEDBACK = [Math.fround(-1.99599), Math.fround(0.996)]
const SILENT_FRAMES_UNTIL_REST = 20

let loaded: RnnoiseModule | undefined

/** RNNoise for one channel. */
export class DenoisingNetwork {
  private readonly module: RnnoiseModule
  private readonly state: number
  private readonly address: number
  private readonly dry = [new Float32Array(NETWORK_FRAME)]
  private readonly dryDelay = new Delay(NETWORK_DELAY_IN_FRAMES * NETWORK_FRAME, FORMAT)
  private readonly dryShare = new Ramp()
  private readonly highPass = new Float64Array(2)
  private silentFrames = SILENT_FRAMES_UNTIL_REST

  constructor() {
    loaded ??= createModule()
    this.module = loaded
    this.state = loaded._rnnoise_create(0)
    this.address = loaded._malloc(NETWORK_FRAME * Float32Array.BYTES_PER_ELEMENT)
  }

  /** In place. `dryShare` of the result is the sound with its noise. */
  process(frame: Float32Array, dryShare: number): void {
    this.dryShare.moveTo(dryShare)
    this.silentFrames = meanSquare(frame) === 0 ? this.silentFrames + 1 : 0
    // Silence stays silent, and costs nothing.
    if (this.silentFrames > SILENT_FRAMES_UNTIL_REST) return
    const heap = this.module.HEAPF32
    const at = this.address / Float32Array.BYTES_PER_ELEMENT
    for (let index = 0; index < NETWORK_FRAME; index++) heap[at + index] = frame[index] * SCALE
    this.module._rnnoise_process_frame(this.state, this.address, this.address)
    const dry = this.matchPhase(frame)
    for (let index = 0; index < NETWORK_FRAME; index++) {
      const wet = heap[at + index] / SCALE
      frame[index] = wet + (dry[index] - wet) * this.dryShare.at(index, NETWORK_FRAME)
    }
  }

  dispose(): void {
    this.module._rnnoise_destroy(this.state)
    this.module._free(this.address)
  }

  /** Without the network's own high pass and delay, the dry share would cancel the low end of the voice. */
  private matchPhase(frame: Float32Array): Float32Array {
    const { highPass } = this
    const [dry] = this.dry
    for (let index = 0; index < NETWORK_FRAME; index++) {
      const input = frame[index]
      const output = input + highPass[0]
      highPass[0] = highPass[1] - 2 * input - FEEDBACK[0] * output
      highPass[1] = input - FEEDBACK[1] * output
      dry[index] = output
    }
    return this.dryDelay.push(this.dry)[0]
  }
}
