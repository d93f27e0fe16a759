import type { ScriptSection } from '../sections/ScriptSection'
import { TranscriptItem } from '../TranscriptItem'
import { findLineStarts } from './findLineStarts'
import { transcriptItemsToString } from './sentenceBatches'
import { getSentences } from './sentenceHashes'

/**
 * Gives each sentence of a scene as a voice is to read it. At the end of a line it pauses, as behind a heading. A mark that
 * was typed behind a full stop, as in "the U.S.?", is a sentence of its own, but belongs to the tone of the one before.
 */
export function writeForVoice(section: ScriptSection): (sentence: readonly TranscriptItem[]) => string {
  const sentences = getSentences(section)
  const places = new Map(sentences.map(([first], index) => [first, index]))
  const lineStarts = findLineStarts(section.paragraphs)
  return sentence => {
    const place = places.get(sentence[0])!
    const isMarked = sentences[place + 1]?.every(item => item.isPunctuation)
    const mark = isMarked ? TranscriptItem.itemsToString(sentences[place + 1]) : ''
    const [next] = sentences[place + (isMarked ? 2 : 1)] ?? []
    const lineEnd = !next || lineStarts.has(next) ? '\n' : ''
    return transcriptItemsToString(sentence, lineStarts) + mark + lineEnd
  }
}
