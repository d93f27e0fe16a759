import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { InferenceSession, Tensor } from 'onnxruntime-node'

export interface SignsToSpeak {
  readonly voice: string
  /** Of the signs, at most 510. */
  readonly numbers: readonly number[]
  readonly speed: number
}

export interface SpokenSigns {
  readonly samples: Float32Array
  /** How long each sign lasts, in frames: one for the start, one for each number, and one for the end. */
  readonly frames: readonly number[]
}

/** A voice has a style for each count of signs. */
const STYLE_LENGTH = 256
const MOST_SIGNS = 510

/** The model itself. It blocks the thread that it runs on. */
export class Kokoro {
  private readonly folder: string
  private readonly session: InferenceSession
  private readonly styles = new Map<string, Float32Array>()

  static async load(folder: string): Promise<Kokoro> {
    // Several processes side by side speak far more than one that spreads its work. So threads that have nothing to
    // do must sleep: then the others' cores help where only one sentence is asked for, as with a preview.
    const options = { intraOpNumThreads: 4, extra: { session: { intra_op: { allow_spinning: '0' } } } }
    return new Kokoro(folder, await InferenceSession.create(join(folder, 'onnx', 'model.onnx'), options))
  }

  private constructor(folder: string, session: InferenceSession) {
    this.folder = folder
    this.session = session
  }

  async speak({ voice, numbers, speed }: SignsToSpeak): Promise<SpokenSigns> {
    const start = numbers.length * STYLE_LENGTH
    const style = this.readStyles(voice).slice(start, start + STYLE_LENGTH)
    const { waveform, durations } = await this.session.run({
      input_ids: new Tensor('int64', BigInt64Array.from([0, ...numbers, 0], BigInt), [1, numbers.length + 2]),
      style: new Tensor('float32', style, [1, STYLE_LENGTH]),
      speed: new Tensor('float32', [speed], [1]),
    })
    return {
      samples: waveform.data as Float32Array,
      frames: Array.from(durations.data as Float32Array, duration => Math.max(1, Math.round(duration))),
    }
  }

  readStyles(voice: string): Float32Array {
    let styles = this.styles.get(voice)
    if (!styles) {
      const bytes = readFileSync(join(this.folder, 'voices', `${voice}.bin`))
      if (bytes.length < MOST_SIGNS * STYLE_LENGTH * 4) throw new Error(`the voice ${voice} is damaged`)
      styles = new Float32Array(new Uint8Array(bytes).buffer)
      this.styles.set(voice, styles)
    }
    return styles
  }
}
