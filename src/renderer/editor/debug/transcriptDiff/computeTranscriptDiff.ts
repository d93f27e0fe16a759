import { diffHashArrays } from '../../../model/transcript/speech/diffHashArrays'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'

type Items = readonly TranscriptItem[]

/** A stretch of two transcripts, the source and the one compared with it. No list is empty; those of a match pair up. */
export type TranscriptDiffChunk =
  | { resultType: 'match' | 'substitute'; sourceItems: Items; comparedItems: Items }
  | { resultType: 'add'; sourceItems?: undefined; comparedItems: Items }
  | { resultType: 'delete'; sourceItems: Items; comparedItems?: undefined }

/** The chunks cover both transcripts in order. Words are the same whatever their case. */
export function computeTranscriptDiff(source: Items, compared: Items): TranscriptDiffChunk[] {
  const [sourceTexts, comparedTexts] = [source, compared].map(items =>
    items.map(item => item.text.toLowerCase()),
  )
  const added = new Set(diffHashArrays(sourceTexts, comparedTexts))
  const chunks: TranscriptDiffChunk[] = []
  let [left, right] = [0, 0]
  const isMatch = () =>
    right < compared.length && !added.has(right) && sourceTexts[left] === comparedTexts[right]
  while (left < source.length || right < compared.length) {
    const [leftStart, rightStart, startsWithMatch] = [left, right, isMatch()]
    if (startsWithMatch) {
      while (isMatch()) [left, right] = [left + 1, right + 1]
    } else {
      while (added.has(right)) right++
      while (left < source.length && !isMatch()) left++
    }
    const toChunk = startsWithMatch ? getTranscriptMatchResult : parseOneMyersDiffResult
    chunks.push(toChunk(source.slice(leftStart, left), compared.slice(rightStart, right)))
  }
  return chunks
}

const getTranscriptMatchResult = (sourceItems: Items, comparedItems: Items): TranscriptDiffChunk => ({
  resultType: 'match',
  sourceItems,
  comparedItems,
})

function parseOneMyersDiffResult(sourceItems: Items, comparedItems: Items): TranscriptDiffChunk {
  if (sourceItems.length === 0 && comparedItems.length === 0)
    throw new Error('Diff result with no actual diff in it :(')
  if (sourceItems.length === 0) return { resultType: 'add', comparedItems }
  if (comparedItems.length === 0) return { resultType: 'delete', sourceItems }
  return { resultType: 'substitute', sourceItems, comparedItems }
}
