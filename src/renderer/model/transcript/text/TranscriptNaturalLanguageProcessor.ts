import { Transcript } from '../Transcript'
import type { TranscriptItem } from '../TranscriptItem'
import { VerboloTime } from '../VerboloTime'
import { splitLongSentence, toCaptions, validateSentences } from './captionSentences'
import { splitByGaps, splitBySentences, splitBySentencesAndGaps } from './sentenceSplitting'
import { keepMarksOnLine, toSRTText, toSRTTime } from './srt'

/** Writes a phrase; only the transcript model knows where its paragraphs end. */
interface PhraseWriter {
  getTranscriptString(items: readonly TranscriptItem[], filterSilence?: boolean): string
}

/** Cuts words into captions that can be read while they are heard, and writes them as captions and SRT text. */
export class TranscriptNaturalLanguageProcessor {
  static readonly splitBySentences = splitBySentences
  static readonly splitByGaps = splitByGaps
  static readonly splitBySentencesAndGaps = splitBySentencesAndGaps
  static readonly splitLongSentence = splitLongSentence
  static readonly validateSentences = validateSentences

  readonly transcriptItems: readonly TranscriptItem[]
  readonly transcriptModel: PhraseWriter

  constructor(transcriptItems: readonly TranscriptItem[], transcriptModel: PhraseWriter) {
    this.transcriptItems = transcriptItems
    this.transcriptModel = transcriptModel
  }

  phrases(items: readonly TranscriptItem[]): Transcript[] {
    return toCaptions(items).map(caption => new Transcript(caption, false))
  }

  /** Start and end in edit units; silenced phrases are left out. */
  toCaptionData(editRate: number, phrases = this.phrases(this.transcriptItems)) {
    return this.write(phrases, true).map(({ phrase, text }) => ({
      start: VerboloTime.getEditTimeFromUserTime(phrase.start, editRate),
      end: VerboloTime.getEditTimeFromUserTime(phrase.end, editRate),
      phrase: keepMarksOnLine(text),
    }))
  }

  generateSRT(filterSilence = true): string {
    return this.getTranscriptInSRTFormat(this.phrases(this.transcriptItems), filterSilence)
  }

  getTranscriptSRTSegments(filterSilence = true) {
    return this.toSegments(this.phrases(this.transcriptItems), filterSilence)
  }

  getTranscriptInSRTFormat(phrases: readonly Transcript[], filterSilence: boolean): string {
    return toSRTText(this.toSegments(phrases, filterSilence))
  }

  private toSegments(phrases: readonly Transcript[], filterSilence: boolean) {
    return this.write(phrases, filterSilence).map(({ phrase, text }, i) => ({
      index: i + 1,
      startTime: toSRTTime(phrase.start),
      endTime: toSRTTime(phrase.end),
      text,
    }))
  }

  /** Without those that leave nothing to read, such as words whose text was deleted. */
  private write(phrases: readonly Transcript[], filterSilence: boolean) {
    return phrases
      .filter(phrase => !filterSilence || isAudible(phrase))
      .map(phrase => ({
        phrase,
        text: withoutMarksAtStart(this.transcriptModel.getTranscriptString(phrase.items, filterSilence)),
      }))
      .filter(({ text }) => text.trim() !== '')
  }
}

function isAudible(phrase: Transcript): boolean {
  return phrase.items.some(item => item.hasNonSilence)
}

/** At the start of a caption or a paragraph, the word before them was deleted, erased or silenced. */
function withoutMarksAtStart(text: string): string {
  return text.replace(/^[.,?!:;…]*[.,?!:;](\s+|(?=…)|$)/gm, '').trimEnd()
}
