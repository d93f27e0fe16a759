import { PlayerMemory } from './PlayerMemory'
import { RingReader } from './RingReader'

// The global scope of the audio thread, which the type library doesn't describe.
declare class AudioWorkletProcessor {}
declare function registerProcessor(
  name: string,
  processor: new (options: { processorOptions: { memory: SharedArrayBuffer } }) => AudioWorkletProcessor,
): void

registerProcessor(
  'player',
  class extends AudioWorkletProcessor {
    private readonly reader: RingReader

    constructor({ processorOptions }: { processorOptions: { memory: SharedArrayBuffer } }) {
      super()
      this.reader = new RingReader(new PlayerMemory(processorOptions.memory))
    }

    process(_inputs: Float32Array[][], outputs: Float32Array[][]): boolean {
      this.reader.process(outputs[0][0], outputs[0][1])
      return true
    }
  },
)
