import type { Seconds } from '../../../../engine/times'
import { roundToNDecimals } from '../../../foundation/values/numeric'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import type { TranscriptDiffChunk } from './computeTranscriptDiff'

const NUM_DECIMALS_FOR_TIMESTAMPS = 4

const head = [
  'Printing transcript diff in Unix diff format.',
  "`<` indicates a deletion, meaning it's only present in transcript1",
  "`>` indicates an addition, meaning it's only present in transcript2",
  '',
]

type Items = readonly TranscriptItem[]
type Span = [start: number, end: number]

export function getTranscriptDiffInUnixDiffFormat(chunks: readonly TranscriptDiffChunk[]): string {
  const lines = [...head]
  let source: Span = [0, 0]
  let compared: Span = [0, 0]
  for (const { resultType, sourceItems, comparedItems } of chunks) {
    source = getSpan(sourceItems, source)
    compared = getSpan(comparedItems, compared)
    if (resultType === 'match') continue
    lines.push(
      `${resultType.toUpperCase()} - transcript1[${source.join(', ')}], transcript2[${compared.join(', ')}]`,
    )
    if (sourceItems) lines.push(`< ${joinTexts(sourceItems)}`)
    if (sourceItems && comparedItems) lines.push('---')
    if (comparedItems) lines.push(`> ${joinTexts(comparedItems)}`)
    lines.push('')
  }
  return `${lines.join('\n')}\n`
}

/** A side without words stands where its last ones ended. */
function getSpan(items: Items | undefined, [, previousEnd]: Span): Span {
  if (!items) return [previousEnd, previousEnd]
  const round = (seconds: Seconds) => roundToNDecimals(seconds, NUM_DECIMALS_FOR_TIMESTAMPS)
  return [round(items[0].start.userTime), round(items[items.length - 1].end.userTime)]
}

const joinTexts = (items: Items) => items.map(item => item.text).join(' ')
