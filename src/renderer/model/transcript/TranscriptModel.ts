import {
  lineBreakGap,
  sectionSentenceLimit,
  sectionWordLimit,
  wordPlaceholderLengthInSeconds,
} from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { EDITING_PLACEHOLDER_TEXT, isSeparatePunctuation } from './itemTexts'
import { splitWordAtLetter } from './lines/splitWordAtLetter'
import type { ScriptSection } from './sections/ScriptSection'
import type { UpdatedSectionTime } from './sections/SectionKeyframes'
import { type ScriptPosition, stepCursor } from './selection/scriptCursor'
import type { Transcript } from './Transcript'
import { TranscriptItem, type TranscriptMatch } from './TranscriptItem'
import { TranscriptKeyframes } from './TranscriptKeyframes'
import { getFormattedStringFromSections, getTranscriptString } from './text/plainText'
import {
  getAnalyticsMetrics,
  getTrailingPunctuationCount,
  splitReplacementTextToWords,
} from './text/scriptText'
import { splitBySentencesAndGaps } from './text/sentenceSplitting'
import { VerboloTime } from './VerboloTime'

type Items = readonly TranscriptItem[]

/** How many items more there are than before; the script cursor moves on by it. */
export interface ReplacementResult {
  numberOfNewWords: number
}

/**
 * The words of a project and every edit of them. An edit writes keyframes and leaves `transcript` as it is: the
 * project runs edits in a batch and rebuilds the transcript at its end. Times are edit units.
 */
export class TranscriptModel extends TranscriptKeyframes {
  static readonly splitReplacementTextToWords = splitReplacementTextToWords
  static readonly getTrailingPunctuationCount = getTrailingPunctuationCount
  static readonly getAnalyticsMetrics = getAnalyticsMetrics

  // --- Adding and splitting

  /** Only writes the words: the caller has already made room for them. Their times are relative to `timestamp`. */
  rippleInsert(timestamp: number, transcriptItems: Items): void {
    for (const item of transcriptItems) {
      this.addTranscriptionKeyframe(timestamp + item.start.editTime, item.toFenraDataString())
    }
  }

  /** Names the silence that the caller has already inserted at `time`. */
  insertSilence(time: number, duration: number, editRate: number, beforeOrAfter: 'before' | 'after'): void {
    const target =
      beforeOrAfter === 'before'
        ? this.transcript.findWordStartingAfterEditTime(time)
        : this.transcript.items.find(({ start, end }) => start.editTime < time && time <= end.editTime)
    if (target) this.addItem(makeItem(time, time + duration, editRate))
    else console.error('Failed to find target item to insert silence next to')
  }

  splitItem(timeStamp: number): void {
    const item = this.transcript.findWordAtEditTime(timeStamp)
    // A second half without any time would be a word that nobody says.
    if (!item || timeStamp <= item.start.editTime || timeStamp >= item.end.editTime) return
    this.addItem(item.modifiedCopyWithNewId())
    this.addTranscriptionKeyframe(timeStamp, item.modifiedCopyWithNewId().toFenraDataString())
  }

  /** The time of the cut. At a word's edge nothing is cut. */
  splitItemAtLetter(word: TranscriptItem, letterIndex: number): VerboloTime {
    if (letterIndex <= 0) return word.start
    if (letterIndex >= word.displayText.length) return word.end
    const pieces = splitWordAtLetter(word, letterIndex)
    const { start } = pieces[pieces.length - 1]
    // Behind the cut are only signs without width: their item would take the place of the next word.
    if (start.editTime >= word.end.editTime) return word.end
    for (const piece of pieces) this.addItem(piece)
    return start
  }

  // --- Replacing

  replaceWordLastText(word: TranscriptItem, lastText: string): void {
    this.addItem(word.modifiedCopyWithNewId({ lastText }))
  }

  replaceWordText(word: TranscriptItem, replacementText: string, editRate: number): ReplacementResult {
    if (replacementText.length > 1 && isSeparatePunctuation(replacementText[replacementText.length - 1])) {
      return this.replaceWordsWithInterpolatedBoundaries([word.asFullMatch()], replacementText, editRate)
    }
    this.addItem(withText(word, replacementText))
    return { numberOfNewWords: 1 }
  }

  /** How many marks left the word; the caller gives them time of their own. */
  separateTrailingPunctuation(word: TranscriptItem): number {
    const { displayText } = word
    const count = getTrailingPunctuationCount(displayText)
    if (count > 0) {
      const separated = `${displayText.slice(0, -count)} ${displayText.slice(-count)}`
      this.replaceWordsWithInterpolatedBoundaries([word.asFullMatch()], separated, this.project.editRate)
    }
    return count
  }

  /** The new words share the time of the old ones by their lengths; letters outside the matches stay. */
  replaceWordsWithInterpolatedBoundaries(
    targetWords: readonly TranscriptMatch[],
    replacementText: string,
    editRate: number,
  ): ReplacementResult {
    const hasText = targetWords.length > 0 && !targetWords.some(isPartOfSign)
    const tokens = hasText ? splitReplacementTextToWords(replacementText) : []
    if (tokens.length === 0) return { numberOfNewWords: 0 }
    const items = targetWords.map(({ item }) => item)
    const texts = withUnmatchedLetters(tokens, targetWords)
    this.cleanupExistingWords(items)
    const spanStart = items[0].start.editTime
    const span = items[items.length - 1].end.editTime - spanStart
    const totalLength = texts.reduce((sum, text) => sum + text.length, 0)
    let start = spanStart
    for (const text of texts) {
      const end = start + Math.round((span * text.length) / totalLength)
      this.addItem(makeItem(start, end, editRate, { text, ...commonFlags(items) }))
      start = end
    }
    return { numberOfNewWords: texts.length - items.length }
  }

  combineWords(words: Items): ReplacementResult {
    if (words.length === 0) return { numberOfNewWords: 0 }
    this.cleanupExistingWords(words)
    const { start } = words[0]
    const shown = words.filter(({ displayText }) => displayText !== '')
    // A pause that joins an empty place stays a pause; its sign is no text of its own.
    const text = shown.length === 1 ? shown[0].text : shown.map(({ displayText }) => displayText).join('')
    this.addItem(new TranscriptItem({ text, start, end: words[words.length - 1].end, ...commonFlags(words) }))
    return { numberOfNewWords: 1 - words.length }
  }

  /**
   * Typed text over words: it takes over their places and sound in order. Words left over go with their sound, text
   * left over gets new places without sound.
   */
  replaceWordsWithExistingBoundaries(
    targetWords: Items,
    replacementText: string,
    editRate: number,
  ): ReplacementResult {
    if (targetWords.length === 0) return { numberOfNewWords: 0 }
    const tokens = splitReplacementTextToWords(replacementText)
    const slots = targetWords.slice(0, tokens.length)
    const excess = targetWords.slice(tokens.length)
    if (excess.length > 0) this.deleteSpan(excess[0].start.editTime, excess[excess.length - 1].end.editTime)

    // Text belongs on recorded sound; typed words among it give way.
    const hasSound = slots.some(slot => !slot.scriptOnly)
    const filled = hasSound ? slots.filter(slot => !slot.scriptOnly) : slots
    const passed = hasSound ? slots.filter(slot => slot.scriptOnly) : []
    filled.forEach((slot, i) => {
      this.addItem(withText(slot, withoutLineEnds(tokens[i])))
      if (i > 0) this.addParagraphOrSectionIfNecessary(tokens[i - 1], slot.start.editTime)
    })
    const slotsEnd = slots.length > 0 ? slots[slots.length - 1].end.editTime : targetWords[0].start.editTime
    const end = this.addScriptOnlyWords(tokens, filled.length, slotsEnd, editRate)
    if (tokens.length > 0) this.addParagraphOrSectionIfNecessary(tokens[tokens.length - 1], end)

    for (const { start, end } of joinSpans(passed).toReversed()) this.deleteSpan(start, end)
    if (this.project.sections.numKeyframes() === 0) this.sectionsModel.addSectionAtTime(0)
    return { numberOfNewWords: tokens.length - targetWords.length }
  }

  /** Writes the tokens from an index on into new silence, and gives its end. */
  private addScriptOnlyWords(
    tokens: readonly string[],
    from: number,
    start: number,
    editRate: number,
  ): number {
    const length = VerboloTime.getEditTimeFromUserTime(wordPlaceholderLengthInSeconds, editRate)
    const added = tokens.slice(from)
    if (added.length > 0) this.project.rippleInsertSilence(start, added.length * length, true, true)
    added.forEach((token, i) => {
      const time = start + i * length
      const text = withoutLineEnds(token)
      this.addItem(makeItem(time, time + length, editRate, { text, scriptOnly: true }))
      if (from + i > 0) this.addParagraphOrSectionIfNecessary(tokens[from + i - 1], time)
    })
    return start + added.length * length
  }

  private deleteSpan(start: number, end: number): void {
    this.project.rippleDelete(start, end - start)
  }

  /** A break inside the words goes with them, one before them stays. */
  private cleanupExistingWords(words: Items): void {
    words.forEach(({ start }, i) => {
      if (i === 0) this.project.transcription.removeKeyframeAtTime(start.editTime)
      else this.clearAllKeyframesAtTime(start.editTime)
    })
  }

  replaceTranscript(
    transcript: Transcript,
    updatedSectionTimes?: readonly UpdatedSectionTime[],
    oldParagraphTimes?: readonly number[],
    newParagraphTimes?: readonly number[],
  ): void {
    const rewrite = () => {
      // Keyframes that stay as they are cost nothing; with all of them removed first, hours of speech would stall.
      const times = new Set(transcript.items.map(({ start }) => start.editTime))
      for (const time of this.project.transcription.keyframeTimes()) {
        if (!times.has(time)) this.project.transcription.removeKeyframeAtTime(time)
      }
      this.transcript = transcript
      this.writeTranscriptToFenraModel()
      return transcript
    }
    this.sectionsModel.withUpdatedSectionAndParagraphTimes(
      rewrite,
      updatedSectionTimes,
      oldParagraphTimes,
      newParagraphTimes,
    )
  }

  /** The neighbour takes over the placeholder's time. */
  removePlaceholderWord(placeholder: TranscriptItem, direction: 'intoPrevious' | 'intoNext'): void {
    const { items } = this.transcript
    const index = items.findIndex(({ id }) => id === placeholder.id)
    const neighbour = items[direction === 'intoPrevious' ? index - 1 : index + 1]
    if (!placeholder.isPlaceholder || index === -1 || !neighbour) return
    this.project.transcription.removeKeyframeAtTime(placeholder.start.editTime)
    this.project.transcription.removeKeyframeAtTime(neighbour.start.editTime)
    const [first, last] = direction === 'intoPrevious' ? [neighbour, placeholder] : [placeholder, neighbour]
    this.addItem(neighbour.modifiedCopyWithNewId({ start: first.start, end: last.end }))
  }

  // --- Paragraphs

  /** Where paragraphs should start in words that have none yet. */
  static processParagraphBreaks(items: Items): number[] {
    return splitBySentencesAndGaps(items, sectionSentenceLimit, lineBreakGap, sectionWordLimit)
      .filter(paragraph => paragraph.length > 0)
      .map(([first]) => first.start.editTime)
  }

  /** `word` is a token of typed text: the line ends on it say what starts behind it. */
  addParagraphOrSectionIfNecessary(word: string, breakTime: number): void {
    if (!word.endsWith('\n')) return
    const startsSection = Settings.switchParallelizationOff && /(\r?\n){2}$/.test(word)
    if (startsSection) this.sectionsModel.addSectionAtTime(breakTime)
    else this.sectionsModel.addParagraphAtTime(breakTime)
  }

  /** The index of the item under the start of the section at or before the time. */
  findSectionBreakStartingBefore(items: Items, timeSeconds: number): number {
    const time = VerboloTime.getEditTimeFromUserTime(timeSeconds, this.project.editRate)
    const sectionStart = this.sectionsModel.getCurrentSectionStartTime(time)
    if (sectionStart === null) return 0
    return Math.max(
      0,
      items.findIndex(item => item.containsEditTime(sectionStart)),
    )
  }

  /** The index of the item at whose end the next section starts. */
  findSectionBreakEndingAfter(items: Items, timeSeconds: number): number {
    const time = VerboloTime.getEditTimeFromUserTime(timeSeconds, this.project.editRate)
    const nextStart = this.sectionsModel.getNextSectionStartTime(time)
    const index = items.findIndex(
      ({ start, end }) => nextStart !== null && start.editTime < nextStart && nextStart <= end.editTime,
    )
    return index === -1 ? items.length - 1 : index
  }

  // --- Text

  getTranscriptString(items: Items, filterSilence = false): string {
    return getTranscriptString(items, filterSilence, this.sectionsModel)
  }

  getFormattedStringFromSections(
    sections: readonly ScriptSection[],
    startTime: number,
    endTime: number,
  ): string {
    return getFormattedStringFromSections(sections, startTime, endTime, items =>
      this.getTranscriptString(items),
    )
  }

  findNextCursorPositionFromCurrent(
    currentWordIndex: number,
    currentLetterIndex: number,
    delta: number,
  ): ScriptPosition {
    const position = { wordIndex: currentWordIndex, letterIndex: currentLetterIndex }
    return stepCursor(this.transcript.items, position, delta)
  }
}

function makeItem(
  start: number,
  end: number,
  editRate: number,
  properties: { text?: string; scriptOnly?: boolean; isPlaceholder?: boolean } = {},
): TranscriptItem {
  return new TranscriptItem({
    ...properties,
    start: VerboloTime.fromEditTime(start, editRate),
    end: VerboloTime.fromEditTime(end, editRate),
  })
}

/** Text typed into a stretch that nobody transcribed makes it a word. The sign of a pause is no text of its own. */
function withText(item: TranscriptItem, text: string): TranscriptItem {
  if (text === item.displayText) return item.modifiedCopyWithNewId()
  return item.modifiedCopyWithNewId({ text, isTranscribed: true })
}

/** The stretches (edit units) that the items cover. Deleted in one piece, neighbours leave no break between them. */
function joinSpans(items: Items): { start: number; end: number }[] {
  const spans: { start: number; end: number }[] = []
  for (const { start, end } of items) {
    const previous = spans.at(-1)
    if (previous?.end === start.editTime) previous.end = end.editTime
    else spans.push({ start: start.editTime, end: end.editTime })
  }
  return spans
}

function commonFlags(items: Items) {
  return {
    scriptOnly: items.every(item => item.scriptOnly),
    isPlaceholder: items.every(item => item.isPlaceholder),
  }
}

function withoutLineEnds(token: string): string {
  return token.replace(/(\r?\n){1,2}$/, '')
}

/** Such as a dot of "[...]", where nobody transcribed what is said. */
function isPartOfSign({ item, matchStart, matchEnd }: TranscriptMatch): boolean {
  return !item.isTranscribed && (matchStart > 0 || matchEnd < item.displayText.length - 1)
}

/** What the matches leave of the first and last word stays on the first and last token. */
function withUnmatchedLetters(tokens: readonly string[], matches: readonly TranscriptMatch[]): string[] {
  const first = matches[0]
  const last = matches[matches.length - 1]
  const before = first.item.displayText.slice(0, first.matchStart)
  const after = last.item.displayText.slice(last.matchEnd + 1)
  // Where letters remain, nothing needs to keep the place of those that were deleted.
  const isEmptied = tokens.length === 1 && tokens[0] === EDITING_PLACEHOLDER_TEXT && before + after !== ''
  const texts = isEmptied ? [''] : [...tokens]
  texts[0] = before + texts[0]
  texts[texts.length - 1] += after
  return texts
}
