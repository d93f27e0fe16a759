import { findMinRmsInRange } from './soundAnalysis'

export interface DspRequest {
  samples: Float32Array
  windowSize: number
}

self.onmessage = ({ data }: MessageEvent<DspRequest>) => {
  self.postMessage(findMinRmsInRange(data.samples, data.windowSize))
}
