import type { ScriptLine } from '../../../model/transcript/lines/SectionGeometry'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'

export function findOnLines(lines: readonly ScriptLine[], word: TranscriptItem | null | undefined) {
  for (const line of lines) {
    const item = line.items.find(item => item.word.id === word?.id)
    if (item) return { line, item }
  }
  return null
}
