import { getParagraphText, type Paragraph, type ScriptSection } from '../sections/ScriptSection'
import { TranscriptItem } from '../TranscriptItem'
import { transcriptItemsToString } from './sentenceBatches'
import { getSentences } from './sentenceHashes'

/** In letters. Headings and the lines of a list are rarely as long. */
const narrowestPage = 40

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

/** Text that was copied from a page has a paragraph for each line of it, and its sentences go on. */
function findLineStarts(paragraphs: readonly Paragraph[]): ReadonlySet<TranscriptItem> {
  const lengths = paragraphs.map(paragraph => getParagraphText(paragraph).length)
  const isCut = (index: number) =>
    lengths[index] >= narrowestPage &&
    /^\p{Ll}[\p{L}'’-]*$/u.test(paragraphs[index + 1]?.[0]?.displayText ?? '')
  const cutLengths = lengths.filter((_, index) => isCut(index))
  const fullLine = cutLengths.length > 0 ? 0.8 * Math.max(...cutLengths) : Number.POSITIVE_INFINITY
  const goesOn = (index: number) => isCut(index) || lengths[index] >= fullLine
  return new Set(paragraphs.filter((_, index) => !goesOn(index - 1)).map(([first]) => first))
}
