import type { Channels } from '../playback/SoundMixer'

const HEADER_LENGTH = 44
const LONG_HEADER_LENGTH = HEADER_LENGTH + 36
const FORMAT_PCM = 1

export interface PcmFormat {
  readonly sampleRate: number
  readonly channels: 1 | 2
  readonly bits: 16 | 24
}

/** `trailerLength`: bytes that follow the samples. */
export function wavHeader(
  format: PcmFormat,
  frameCount: number,
  trailerLength: number,
): Uint8Array<ArrayBuffer> {
  const bytesPerFrame = (format.channels * format.bits) / 8
  const dataLength = frameCount * bytesPerFrame
  // Over 4 GB the lengths stand in a chunk of their own.
  const isLong = LONG_HEADER_LENGTH + dataLength + trailerLength > 0xffffffff
  const length = isLong ? LONG_HEADER_LENGTH : HEADER_LENGTH
  const fileLength = length + dataLength + trailerLength
  const view = new DataView(new ArrayBuffer(length))
  let at = 0
  const text = (value: string) => {
    for (const letter of value) view.setUint8(at++, letter.charCodeAt(0))
  }
  const short = (value: number) => {
    view.setUint16(at, value, true)
    at += 2
  }
  const whole = (value: number) => {
    view.setUint32(at, value, true)
    at += 4
  }
  const long = (value: number) => {
    view.setBigUint64(at, BigInt(value), true)
    at += 8
  }
  text(isLong ? 'RF64' : 'RIFF')
  whole(isLong ? 0xffffffff : fileLength - 8)
  text('WAVE')
  if (isLong) {
    text('ds64')
    whole(28)
    long(fileLength - 8)
    long(dataLength)
    long(frameCount)
    whole(0)
  }
  text('fmt ')
  whole(16)
  short(FORMAT_PCM)
  short(format.channels)
  whole(format.sampleRate)
  whole(format.sampleRate * bytesPerFrame)
  short(bytesPerFrame)
  short(format.bits)
  text('data')
  whole(isLong ? 0xffffffff : dataLength)
  return new Uint8Array(view.buffer)
}

/** Interleaves and rounds. The loops run over every sample of an export: they touch only local variables. */
export function encodePcm(sound: Channels, count: number, bits: 16 | 24, output: ArrayBuffer): number {
  const channels = sound.right ? 2 : 1
  if (bits === 16) {
    const samples = new Int16Array(output)
    encode16(sound.left, count, samples, 0, channels)
    if (sound.right) encode16(sound.right, count, samples, 1, channels)
  } else {
    const bytes = new Uint8Array(output)
    encode24(sound.left, count, bytes, 0, channels * 3)
    if (sound.right) encode24(sound.right, count, bytes, 3, channels * 3)
  }
  return (count * channels * bits) / 8
}

function encode16(
  samples: Float32Array,
  count: number,
  output: Int16Array,
  first: number,
  step: number,
): void {
  for (let index = 0, at = first; index < count; index++, at += step) {
    const value = samples[index] * 32768
    output[at] = value >= 32767 ? 32767 : value <= -32768 ? -32768 : Math.round(value)
  }
}

function encode24(
  samples: Float32Array,
  count: number,
  output: Uint8Array,
  first: number,
  step: number,
): void {
  for (let index = 0, at = first; index < count; index++, at += step) {
    const value = Math.round(Math.max(-8388608, Math.min(8388607, samples[index] * 8388608)))
    output[at] = value
    output[at + 1] = value >> 8
    output[at + 2] = value >> 16
  }
}
