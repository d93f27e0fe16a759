import { closeSync, constants, fstatSync, openSync, readSync } from 'node:fs'
import { readAt } from '../files/readAt'

const FORMAT_PCM = 1
const FORMAT_FLOAT = 3
const FORMAT_EXTENSIBLE = 0xfffe
const MOST_CHUNKS = 1000
/** Floats may exceed full scale, and some programs count them like 16-bit samples. Beyond that they are damage. */
const LARGEST_SAMPLE = 2 ** 15

/** For the samples read last, whatever their file: hundreds are open in a project of generated speech. */
let buffer = new ArrayBuffer(0)

/**
 * Reads the samples of a WAV file at any place: 16-bit whole numbers or 32-bit floats, one or two channels. The
 * file may still be growing. It stays readable when it is deleted meanwhile.
 */
export class PcmFile {
  readonly channels: number
  readonly sampleRate: number
  private readonly file: number
  private readonly dataStart: number
  /** Infinite for a file whose writer hadn't come to write its length. */
  private readonly dataLength: number
  private readonly isFloat: boolean

  private constructor(file: number, header: WavHeader) {
    this.file = file
    this.channels = header.channels
    this.sampleRate = header.sampleRate
    this.isFloat = header.isFloat
    this.dataStart = header.dataStart
    this.dataLength = header.dataLength
  }

  /** Null for a file of another kind. Throws when it can't be opened. Whoever opens it closes it. */
  static open(path: string): PcmFile | null {
    // A pipe, such as an unpacked archive can hold, would otherwise be waited for without end.
    const file = openSync(path, constants.O_RDONLY | constants.O_NONBLOCK)
    try {
      const header = readHeader(file)
      if (header) return new PcmFile(file, header)
    } catch (error) {
      closeSync(file)
      throw error
    }
    closeSync(file)
    return null
  }

  close(): void {
    closeSync(this.file)
  }

  /** Brings a stored sample to ±1. */
  get scale(): number {
    return this.isFloat ? 1 : 1 / 32768
  }

  /** Samples per channel that are there by now. */
  get frameCount(): number {
    const length = Math.min(this.dataLength, fstatSync(this.file).size - this.dataStart)
    return Math.max(0, Math.floor(length / this.bytesPerFrame))
  }

  private get bytesPerFrame(): number {
    return this.channels * (this.isFloat ? 4 : 2)
  }

  /**
   * Interleaved and as stored, with zeros for what is no sample; fewer than asked for at the end. Only valid until the
   * next call for any file.
   */
  readStored(firstFrame: number, frameCount: number): Float32Array | Int16Array {
    const wanted = frameCount * this.bytesPerFrame
    if (buffer.byteLength < wanted) buffer = new ArrayBuffer(wanted)
    const bytes = new Uint8Array(buffer, 0, wanted)
    const start = firstFrame * this.bytesPerFrame
    const length = Math.min(wanted, this.dataLength - start)
    let count = 0
    while (count < length) {
      const read = readSync(this.file, bytes, count, length - count, this.dataStart + start + count)
      if (read === 0) break
      count += read
    }
    const samples = Math.floor(count / this.bytesPerFrame) * this.channels
    return this.isFloat
      ? silenceDamage(new Float32Array(buffer, 0, samples))
      : new Int16Array(buffer, 0, samples)
  }
}

/** One sample that is no number stops an encoder, and spoils every level that is measured over it. */
function silenceDamage(samples: Float32Array): Float32Array {
  for (let index = 0; index < samples.length; index++) {
    if (!(Math.abs(samples[index]) <= LARGEST_SAMPLE)) samples[index] = 0
  }
  return samples
}

interface WavHeader {
  channels: number
  sampleRate: number
  isFloat: boolean
  dataStart: number
  dataLength: number
}

function readHeader(file: number): WavHeader | null {
  const head = readAt(file, 0, 12)
  if (head.length < 12 || !['RIFF', 'RF64'].includes(tag(head, 0)) || tag(head, 8) !== 'WAVE') return null
  let format: Omit<WavHeader, 'dataStart' | 'dataLength'> | null = null
  let longLength = Number.POSITIVE_INFINITY
  for (let position = 12, chunks = 0; ; chunks++) {
    // Millions of empty ones would keep whoever reads them busy for minutes.
    if (chunks === MOST_CHUNKS) throw new Error('The file is damaged.')
    const chunk = readAt(file, position, 8)
    if (chunk.length < 8) return null
    const length = chunk.readUInt32LE(4)
    position += 8
    if (tag(chunk, 0) === 'data') {
      // A recorder that was killed left 0, a writer that can't go back, or has over 4 GB, the largest number.
      const dataLength = length === 0 || length === 0xffffffff ? longLength : length
      return format && { ...format, dataStart: position, dataLength }
    }
    if (tag(chunk, 0) === 'ds64') longLength = Number(readAt(file, position + 8, 8).readBigUInt64LE())
    if (tag(chunk, 0) === 'fmt ') {
      format = readFormat(readAt(file, position, Math.min(length, 40)))
      if (!format) return null
    }
    position += length + (length % 2)
  }
}

function readFormat(chunk: Buffer): Omit<WavHeader, 'dataStart' | 'dataLength'> | null {
  if (chunk.length < 16) return null
  const bits = chunk.readUInt16LE(14)
  let kind = chunk.readUInt16LE(0)
  if (kind === FORMAT_EXTENSIBLE && chunk.length >= 26) kind = chunk.readUInt16LE(24)
  const channels = chunk.readUInt16LE(2)
  const sampleRate = chunk.readUInt32LE(4)
  const isKnown = (kind === FORMAT_PCM && bits === 16) || (kind === FORMAT_FLOAT && bits === 32)
  if (!isKnown || channels < 1 || channels > 2 || sampleRate === 0) return null
  return { channels, sampleRate, isFloat: kind === FORMAT_FLOAT }
}

const tag = (bytes: Buffer, at: number) => bytes.toString('latin1', at, at + 4)
