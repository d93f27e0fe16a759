/*
 * Walks through the transcript's items and the aligner's tokens side by side and builds a new list
 * of items. Silence entries are dropped, the remaining words are split and freed of tiny overlaps,
 * and then each item that expects a time takes its tokens in order. Items without a time wait in a
 * buffer until the next placed item, or the end of the range, shows how much silence they can
 * share. Making room may shorten the item placed last.
 */
import type { AlignedWord } from '../../../engine/Fenra'
import type { EditTime } from '../../../engine/times'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { VerboloTime } from '../../model/transcript/VerboloTime'
import { isUnknownWord, isWordThatMfaSplits, staysInPlace, textsMatch, willBeAligned } from '../alignerTexts'
import { adjustWordsToFitWithinSilence } from './adjustWordsToFitWithinSilence'
import {
  resolveAlignedWordOverlaps,
  splitAlignedWordsOnMfaPunctuation,
  unsplitMfaSplitWordsWithPunctuation,
} from './alignedTokens'

/**
 * Gives the items with the aligner's times, and those that it doesn't time spread over the silences between them.
 * Throws when the answer doesn't fit the items: wrong times would cut into other words.
 */
export function realignWordsPreservingSilenceWords(
  start: VerboloTime,
  end: VerboloTime,
  items: readonly TranscriptItem[],
  alignedWords: readonly AlignedWord[],
): TranscriptItem[] {
  // A silence entry left in would be taken for the next item's word and shift all later pairs.
  const tokens = splitAlignedWordsOnMfaPunctuation(alignedWords.filter(word => word.text !== '<eps>'))
  try {
    return mergeIntoItems(start, end, items, resolveAlignedWordOverlaps(start.userTime, end.userTime, tokens))
  } catch (error) {
    const given = items.map(item => ({ ...item.toSaveableItem(), willBeAligned: willBeAligned(item) }))
    console.error('Unable to realign', JSON.stringify(given), JSON.stringify(alignedWords))
    throw error
  }
}

function mergeIntoItems(
  start: VerboloTime,
  end: VerboloTime,
  items: readonly TranscriptItem[],
  words: AlignedWord[],
) {
  const realigned: TranscriptItem[] = []
  // Waiting items, placed and emptied as soon as the next fixed start is known.
  let untimed: TranscriptItem[] = []
  let wordIndex = 0

  for (const item of items) {
    // Such an item uses up no aligned word and keeps its end. Its start moves only if waiting
    // items at the very beginning need the room.
    if (staysInPlace(item)) {
      const itemStart = realignUnalignedWordsWithSideEffects(realigned, untimed, start, item.start)
      realigned.push(item.modifiedCopy({ start: itemStart }))
      untimed = []
      continue
    }
    if (!willBeAligned(item)) {
      untimed.push(item)
      continue
    }
    let word = words[wordIndex]
    if (!word) {
      const expected = `There should have been ${items.filter(willBeAligned).length} aligned words`
      throw new Error(`Missing aligner results. ${expected}, but there are only ${words.length} word(s)`)
    }
    // The index that comes back is that of the last token used. For "don't" as tokens 0 and 1 it
    // is 1, and the increment below then leads to token 2.
    if (isWordThatMfaSplits(item)) {
      ;[word, wordIndex] = unsplitMfaSplitWordsWithPunctuation(item.displayText, wordIndex, words)
    }
    const aligned = realignAlignedWord(item, word, start.editRate)
    const alignedStart = realignUnalignedWordsWithSideEffects(realigned, untimed, start, aligned.start)
    realigned.push(aligned.modifiedCopy({ start: alignedStart }))
    untimed = []
    wordIndex++
  }
  // The result can pass `end` only when no item has been placed before: three waiting items in a
  // range of two edit units would end at unit 3.
  if (realignUnalignedWordsWithSideEffects(realigned, untimed, start, end).editTime > end.editTime) {
    throw new Error(`${lackOfRoom(untimed)} due to no words before or after.`)
  }
  return realigned
}

function realignAlignedWord(item: TranscriptItem, word: AlignedWord, editRate: number): TranscriptItem {
  checkText(item, word)
  return item.modifiedCopy({
    start: VerboloTime.fromUserTime(word.start, editRate),
    end: VerboloTime.fromUserTime(word.end, editRate),
  })
}

function checkText(item: TranscriptItem, { text }: AlignedWord) {
  // An unknown word has no text to compare, so its time is accepted with a warning, while any
  // other mismatch throws.
  if (textsMatch(item.text, text)) return
  if (!isUnknownWord(text)) {
    throw new Error(
      `Mismatching text when realigning words. Aligned word '${text}' does not match existing word '${item.text}'`,
    )
  }
  console.warn(
    `Warning, aligner returned an unknown word for input transcript word ${item.displayText} at time ${item.start.userTime}`,
  )
}

const lackOfRoom = (items: readonly TranscriptItem[]) =>
  `Invalid state, there is not enough room to insert ${items.length} non-aligned words into the transcript after alignment`

/**
 * Adds the items to `realigned`, in the silence that lasts until `nextStart`, and gives where the next word starts.
 * Items of no length would share a keyframe, so where there is no silence a neighbour gives up an edit unit for each.
 */
function realignUnalignedWordsWithSideEffects(
  realigned: TranscriptItem[],
  untimed: readonly TranscriptItem[],
  rangeStart: VerboloTime,
  nextStart: VerboloTime,
): VerboloTime {
  if (untimed.length === 0) return nextStart
  const at = (editTime: EditTime) => VerboloTime.fromEditTime(editTime, rangeStart.editRate)
  const previous = realigned.at(-1)
  let [start, end] = [previous?.end ?? rangeStart, nextStart]
  // Counted in edit units, because each item needs at least one.
  if (end.editTime - start.editTime < untimed.length) {
    if (previous) {
      // With four items and `end` at unit 30, the previous item now ends at 26. It must keep at
      // least one unit itself, or this throws.
      start = at(end.editTime - untimed.length)
      if (start.editTime <= previous.start.editTime) throw new Error(lackOfRoom(untimed))
      realigned[realigned.length - 1] = previous.modifiedCopy({ end: start })
    } else {
      // With nothing before to shorten, the next item has to start later, so callers must use the
      // returned time in place of their own.
      end = at(start.editTime + untimed.length)
    }
  }
  realigned.push(...adjustWordsToFitWithinSilence(untimed, start, end))
  return end
}
