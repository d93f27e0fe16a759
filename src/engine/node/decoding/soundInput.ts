import { inputFile, inputPart } from '../Ffmpeg'
import { findJoinedParts } from '../probing/findJoinedParts'

/** The arguments that read all of a file's sound and send it through the filters. */
export function soundInput(path: string, filters: readonly string[]): string[] {
  const parts = findJoinedParts(path)
  if (parts.length === 0) return [...inputFile(path), '-map', '0:a:0', '-af', filters.join()]
  const filtered = parts.map((_, index) => `[${index}:a:0]${filters.join()}[part${index}];`)
  const names = parts.map((_, index) => `[part${index}]`)
  const graph = [...filtered, ...names, `concat=n=${parts.length}:v=0:a=1`].join('')
  return [...parts.flatMap(part => inputPart(path, part)), '-filter_complex', graph]
}
