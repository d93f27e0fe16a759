/** Samples that LAME's sound comes late by. Decoders add a delay of their own, which they know. */
const ENCODER_DELAY = 576

export interface Mp3Facts {
  sampleRate: number
  kilobitsPerSecond: number
  sampleCount: number
}

/**
 * The silent frame that tells decoders what the encoder has added at both ends. Without it everything sounds 23
 * milliseconds late, and words don't lie where they are said. `firstFrame` is the one that it goes before; one channel.
 */
export function createMp3InfoFrame(firstFrame: Uint8Array, facts: Mp3Facts): Uint8Array<ArrayBuffer> {
  const { sampleRate, kilobitsPerSecond, sampleCount } = facts
  const isFullRate = sampleRate >= 32_000
  const samplesPerFrame = isFullRate ? 1152 : 576
  const samplesWithDelay = sampleCount + ENCODER_DELAY
  // As LAME rounds up: what its last frame holds would otherwise stay inside the decoder.
  const frameCount = Math.ceil((samplesWithDelay + ENCODER_DELAY) / samplesPerFrame)
  const padding = frameCount * samplesPerFrame - samplesWithDelay

  const frame = new Uint8Array(Math.floor((samplesPerFrame * kilobitsPerSecond * 125) / sampleRate))
  frame.set(firstFrame.subarray(0, 4))
  // No extra byte at the end of this frame.
  frame[2] &= ~0b10
  const view = new DataView(frame.buffer)
  const tag = isFullRate ? 21 : 13
  const writeText = (offset: number, text: string) => frame.set(new TextEncoder().encode(text), tag + offset)
  writeText(0, 'Info')
  view.setUint32(tag + 4, 1)
  view.setUint32(tag + 8, frameCount)
  writeText(12, 'LAME3.100')
  view.setUint32(tag + 33, ((ENCODER_DELAY << 12) | padding) << 8)
  return frame
}
