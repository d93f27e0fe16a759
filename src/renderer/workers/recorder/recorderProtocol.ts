// What the page and the recorder on the audio thread say to each other.

export const recorderProcessorName = 'recorder-worklet'

export type ToRecorder =
  | { message: 'init'; sampleRate: number; sampleLimit?: number }
  | { message: 'stop' }
  /** Gives a buffer back, to be filled again. */
  | { message: 'buffer'; buffer: Float32Array }

/** Shared memory, which the page reads whenever it likes. Slots that no block has filled yet hold NaN. */
export interface SharedLevels {
  peaks: Float32Array
  meanSquares: Float32Array
  sampleCountBox: Uint32Array
}

export type FromRecorder =
  | ({ message: 'volumeBuffer' } & SharedLevels)
  | { message: 'buffer'; buffer: Float32Array }
  /** Nothing follows it. */
  | { message: 'done'; sampleCount: number; sampleRate?: number; sampleLimit?: number }
