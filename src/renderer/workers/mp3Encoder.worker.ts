import { createMp3Encoder } from 'wasm-media-encoders'
import { createMp3InfoFrame, type Mp3Facts } from './createMp3InfoFrame'

export type Mp3Request =
  | { kind: 'start'; inputSampleRate: number; facts: Mp3Facts }
  | { kind: 'encode'; samples: Float32Array }
  | { kind: 'finish' }

type Encoder = Awaited<ReturnType<typeof createMp3Encoder>>
type EncoderSettings = Parameters<Encoder['configure']>[0]

// In a worker because the page's policy allows no WebAssembly on the page itself.
const opening = createMp3Encoder()
/** Until the first frame is there. */
let facts: Mp3Facts | null = null

self.onmessage = ({ data }: MessageEvent<Mp3Request>) => {
  // Without `reportError` the page would never hear of a failure.
  answer(data).then(bytes => self.postMessage(bytes), reportError)
}

async function answer(request: Mp3Request): Promise<Uint8Array> {
  const encoder = await opening
  switch (request.kind) {
    case 'start':
      facts = request.facts
      encoder.configure({
        channels: 1,
        sampleRate: request.inputSampleRate,
        outputSampleRate: facts.sampleRate,
        bitrate: facts.kilobitsPerSecond,
      } as EncoderSettings)
      return new Uint8Array()
    case 'encode':
      return withInfoFrame(encoder.encode([request.samples]))
    case 'finish':
      return withInfoFrame(encoder.finalize())
  }
}

/** Returns a copy: what the encoder gives is a view of all its memory, which would go along to the page. */
function withInfoFrame(bytes: Uint8Array): Uint8Array {
  if (!facts || bytes.length === 0) return bytes.slice()
  const infoFrame = createMp3InfoFrame(bytes, facts)
  facts = null
  return Uint8Array.of(...infoFrame, ...bytes)
}
