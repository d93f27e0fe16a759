import type { TtsStreamRecord } from '../../../protocols/generativeAudio'
import type { WordAlignment } from './partialItems'

/** Reads the service's answer as it arrives, so that a long one never exists whole as text. */
export async function processResponseStream(reader: ReadableStreamDefaultReader<Uint8Array>) {
  const audioChunks: Uint8Array[] = []
  const alignments: WordAlignment[] = []
  const decoder = new TextDecoder()
  let rest = ''
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      rest = processCompleteLines(
        rest + decoder.decode(chunk.value, { stream: true }),
        audioChunks,
        alignments,
      )
    }
    processCompleteLines(`${rest}${decoder.decode()}\n`, audioChunks, alignments)
    return { audioChunks, alignments }
  } finally {
    reader.releaseLock()
  }
}

/** Adds to the two lists, and gives back the unfinished last line. A damaged line costs only itself. */
export function processCompleteLines(
  text: string,
  audioChunks: Uint8Array[],
  alignments: WordAlignment[],
): string {
  const lines = text.split('\n')
  const unfinished = lines.pop()!
  for (const line of lines) {
    if (!line.trim()) continue
    try {
      const { audio, audioFormat, alignment }: TtsStreamRecord = JSON.parse(line.trim())
      if (audio && audioFormat === 'base_64') audioChunks.push(decodeBase64(audio))
      if (alignment?.words) alignments.push(readAlignment(alignment))
    } catch (error) {
      console.error('Failed to parse JSON line:', error)
    }
  }
  return unfinished
}

function decodeBase64(text: string): Uint8Array {
  const characters = atob(text)
  const bytes = new Uint8Array(characters.length)
  for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index)
  return bytes
}

function readAlignment(alignment: NonNullable<TtsStreamRecord['alignment']>): WordAlignment {
  const { words, wordStartTimes: starts, wordEndTimes: ends } = alignment
  // A time that is no number would end up in the project.
  if (!words.every((_, index) => Number.isFinite(starts[index]) && Number.isFinite(ends[index]))) {
    throw new Error('A word has no time.')
  }
  const { length } = words
  return { words, wordStartTimesSeconds: starts.slice(0, length), wordEndTimesSeconds: ends.slice(0, length) }
}
