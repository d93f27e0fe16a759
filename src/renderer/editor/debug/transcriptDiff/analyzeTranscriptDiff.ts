import type { Seconds } from '../../../../engine/times'
import { roundToNDecimals } from '../../../foundation/values/numeric'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import type { TranscriptDiffChunk } from './computeTranscriptDiff'

const NUM_DECIMALS_TO_COMPARE_TIMING = 4
const BAD_TIMING_THRESHOLD_IN_SECS = 0.01
const DEEPGRAM_HESITATIONS = new Set(['uh', 'um', 'mhmm', 'mm-mm', 'uh-uh', 'uh-huh', 'nuh-uh'])

type Items = readonly TranscriptItem[]
type Pairs = readonly (readonly [source: TranscriptItem, compared: TranscriptItem])[]

/** How far two transcripts of the same sound are apart. Times are seconds; a rate of nothing is not a number. */
export function analyzeTranscriptDiff(chunks: readonly TranscriptDiffChunk[]) {
  const pairs: Pairs = chunks.flatMap(chunk =>
    chunk.resultType === 'match'
      ? chunk.sourceItems.map((item, at) => [item, chunk.comparedItems[at]] as const)
      : [],
  )
  const differences = chunks.filter(chunk => chunk.resultType !== 'match')
  const added = differences.flatMap(chunk => chunk.comparedItems ?? [])
  const deleted = differences.flatMap(chunk => chunk.sourceItems ?? [])
  const wrong = [...added, ...deleted]
  const [matchingHesitations, addedHesitations, deletedHesitations, hesitationErrorRate] = compareHesitations(
    pairs,
    added,
    deleted,
  )
  return {
    numMatchingWords: pairs.length,
    numAddedWords: added.length,
    numDeletedWords: deleted.length,
    numSubstitutedChunks: differences.filter(chunk => chunk.resultType === 'substitute').length,
    numMatchingHesitations: matchingHesitations.length,
    numAddedHesitations: addedHesitations.length,
    numDeletedHesitations: deletedHesitations.length,
    wordErrorRate: getErrorRate(wrong.length, pairs.length),
    wordErrorRateIgnoringGapsAndPunctuation: getErrorRate(
      wrong.filter(item => !item.isSpeechGap).length,
      pairs.length,
    ),
    hesitationErrorRate,
    ...compareTimings(pairs),
    addedHesitations,
    deletedHesitations,
  }
}

const getErrorRate = (wrong: number, right: number) => wrong / (wrong + right)

const isDeepgramHesitation = (item: TranscriptItem) => DEEPGRAM_HESITATIONS.has(item.text.toLowerCase())

function compareHesitations(pairs: Pairs, addedWords: Items, deletedWords: Items) {
  const list = (items: Items) =>
    items
      .filter(isDeepgramHesitation)
      .map(({ text, start, end }) => ({ text, start: start.userTime, end: end.userTime }))
  const matching = pairs.filter(pair => pair.every(isDeepgramHesitation))
  const [added, deleted] = [list(addedWords), list(deletedWords)]
  return [matching, added, deleted, getErrorRate(added.length + deleted.length, matching.length)] as const
}

const round = (seconds: Seconds) => roundToNDecimals(seconds, NUM_DECIMALS_TO_COMPARE_TIMING)
const toWord = ({ text, start, end }: TranscriptItem) => ({
  text,
  start: round(start.userTime),
  end: round(end.userTime),
})

function compareTimings(pairs: Pairs) {
  const shifts = pairs.map(pair => {
    const [source, word] = pair.map(toWord)
    const [start, end] = [word.start - source.start, word.end - source.end]
    return { word, start, end, length: end - start }
  })
  const sum = (measure: 'start' | 'end' | 'length') =>
    shifts.reduce((total, shift) => total + Math.abs(shift[measure]), 0)
  const listBad = (edge: 'start' | 'end') =>
    shifts
      .filter(shift => Math.abs(shift[edge]) > BAD_TIMING_THRESHOLD_IN_SECS)
      .map(shift => ({ ...shift.word, discrepancy: round(shift[edge]) }))
  return {
    avgWordLengthDiscrepancy: sum('length') / pairs.length,
    avgWordStartTimeDiscrepancy: sum('start') / pairs.length,
    avgWordEndTimeDiscrepancy: sum('end') / pairs.length,
    totalWordLengthDiscrepancy: sum('length'),
    totalStartTimeDiscrepancy: sum('start'),
    totalEndTimeDiscrepancy: sum('end'),
    matchingWordsWithBadStartTimeDiscrepancy: listBad('start'),
    matchingWordsWithBadEndTimeDiscrepancy: listBad('end'),
  }
}
