import { findMinRmsInRange } from '../../../src/renderer/workers/findMinRmsInRange'
import { getMp3ReadableStream } from '../../../src/renderer/workers/getMp3ReadableStream'

const workers = { getMp3ReadableStream, findMinRmsInRange }

declare global {
  interface Window {
    workers: typeof workers
  }
}

window.workers = workers
