import { askWorker } from './askWorker'
import type { DspRequest } from './dspWorker.worker'
import type { SampleRange } from './soundAnalysis'

/** The quietest window of that many samples, found while the page goes on. */
export async function findMinRmsInRange(samples: Float32Array, windowSize: number): Promise<SampleRange> {
  const worker = new Worker(new URL('./dspWorker.worker.ts', import.meta.url), { type: 'module' })
  try {
    return await askWorker(worker, { samples, windowSize } satisfies DspRequest)
  } finally {
    worker.terminate()
  }
}
