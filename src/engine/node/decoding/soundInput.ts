import { inputFile, inputPart, inputSamples } from '../Ffmpeg'
import { findJoinedParts } from '../probing/findJoinedParts'
import { describeWav } from './readWavHeader'

/** The arguments that read all of a file's sound and send it through the filters. */
export function soundInput(path: string, filters: readonly string[]): string[] {
  const parts = findJoinedParts(path)
  if (parts.length === 0) {
    const header = describeWav(path)?.header
    const input = header?.hasWrappedLength ? inputSamples(path, header) : inputFile(path)
    return [...input, '-map', '0:a:0', '-af', filters.join()]
  }
  const filtered = parts.map((_, index) => `[${index}:a:0]${filters.join()}[part${index}];`)
  const names = parts.map((_, index) => `[part${index}]`)
  const graph = [...filtered, ...names, `concat=n=${parts.length}:v=0:a=1`].join('')
  return [...parts.flatMap(part => inputPart(path, part)), '-filter_complex', graph]
}
