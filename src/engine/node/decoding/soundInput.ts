import { inputFile, inputPart, inputSamples } from '../Ffmpeg'
import { findJoinedParts } from '../probing/findJoinedParts'
import { describeWav, type WavHeader } from './readWavHeader'

/** The arguments that read all of one of a file's sound tracks and send it through the filters. */
export function soundInput(path: string, track: number, filters: readonly string[]): string[] {
  const parts = findJoinedParts(path)
  if (parts.length === 0) {
    const header = describeWav(path)?.header
    const input = header?.hasWrappedLength ? inputSamples(path, header) : inputFile(path)
    const joining = header ? joinChannels(header) : []
    return [...input, '-map', `0:a:${track}`, '-af', [...joining, ...filters].join()]
  }
  const filtered = parts.map((_, index) => `[${index}:a:0]${filters.join()}[part${index}];`)
  const names = parts.map((_, index) => `[part${index}]`)
  const graph = [...filtered, ...names, `concat=n=${parts.length}:v=0:a=1`].join('')
  return [...parts.flatMap(part => inputPart(path, part)), '-filter_complex', graph]
}

/** ffmpeg knows a common order for so many. */
const MOST_CHANNELS_IN_ORDER = 8

/**
 * Where nothing tells which speaker the channels of a recorder belong to, ffmpeg refuses to mix them, or drops some.
 * They are added up: a mean would leave next to nothing of a single voice.
 */
function joinChannels({ channels, speakers }: WavHeader): string[] {
  if (channels <= MOST_CHANNELS_IN_ORDER || speakers === channels) return []
  return [`pan=mono|c0=${Array.from({ length: channels }, (_, channel) => `c${channel}`).join('+')}`]
}
