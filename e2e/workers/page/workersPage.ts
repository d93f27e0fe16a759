import { getMp3ReadableStream } from '../../../src/renderer/transcription/getMp3ReadableStream'
import { findMinRmsInRange } from '../../../src/renderer/workers/findMinRmsInRange'

const workers = { getMp3ReadableStream, findMinRmsInRange }

declare global {
  interface Window {
    workers: typeof workers
  }
}

window.workers = workers
