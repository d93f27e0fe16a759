import { recorderProcessorName } from './recorderProtocol'
import { SampleAggregator } from './SampleAggregator'

// The global scope of the audio thread, which the type library doesn't describe.
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

registerProcessor(
  recorderProcessorName,
  class extends AudioWorkletProcessor {
    private readonly aggregator = new SampleAggregator(message => this.port.postMessage(message))

    constructor() {
      super()
      this.port.onmessage = ({ data }) => this.aggregator.receive(data)
    }

    /** Of a stereo microphone it takes the left channel. */
    process(inputs: Float32Array[][]): boolean {
      return this.aggregator.process(inputs[0][0])
    }
  },
)
