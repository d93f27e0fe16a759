import type { Seconds } from '../../engine/times'
import { lineBreakGap } from '../foundation/constants'
import type { TranscriptItem } from '../model/transcript/TranscriptItem'
import { VerboloTime } from '../model/transcript/VerboloTime'
import { staysInPlace, willBeAligned } from './alignerTexts'
import type { AlignerSegment } from './strategies/AlignerStrategy'

/** Items that are aligned together. The indices are inclusive, the times those of the aligned sound. */
export interface AlignmentChunk {
  startIndex: number
  endIndex: number
  startTime: Seconds
  endTime: Seconds
}

/** Cuts at pauses. A chunk takes in some of the silence on both sides, since the times so far are rough. */
export function getAlignableChunks(
  items: readonly TranscriptItem[],
  minSilenceToChunk = 0.5,
  chunkOverhang = 0.5,
): AlignmentChunk[] {
  if (items.length === 0) return []
  const listStart = items[0].start.userTime
  const listEnd = items[items.length - 1].end.userTime
  const chunks: AlignmentChunk[] = []
  let startIndex = 0
  let hasWord = false

  function addChunk(endIndex: number, endTime: Seconds) {
    // The pause before it can be music, and the aligner would find the word in there.
    const firstWord = items.slice(startIndex, endIndex + 1).find(item => !item.isSpeechGap)!
    const earliest = Math.max(listStart, chunks.at(-1)?.endTime ?? 0)
    const startTime = Math.max(firstWord.start.userTime - chunkOverhang, earliest)
    chunks.push({ startIndex, endIndex, startTime, endTime: Math.min(endTime, listEnd) })
  }

  items.forEach((item, index) => {
    // By the rule that counts the answers: a lone "à" that went to no aligner would fail the whole range.
    hasWord ||= willBeAligned(item)
    const length = (item.end.editTime - item.start.editTime) / item.start.editRate
    if (!hasWord || !item.isSpeechGap || length < minSilenceToChunk) return
    addChunk(index - 1, item.start.userTime + Math.min(chunkOverhang, length / 2))
    startIndex = index + 1
    hasWord = false
  })
  if (hasWord) addChunk(items.length - 1, listEnd)
  return chunks
}

/** One for each run of words between those that stay in their place, with all of the time that the run has. */
export function getChunksBetweenFixedItems(
  items: readonly TranscriptItem[],
  startTime: Seconds,
  endTime: Seconds,
): AlignmentChunk[] {
  const chunks: AlignmentChunk[] = []
  let startIndex = 0
  for (let index = 0; index <= items.length; index++) {
    const next = items.at(index)
    if (next && !staysInPlace(next)) continue
    if (items.slice(startIndex, index).some(willBeAligned)) {
      chunks.push({
        startIndex,
        endIndex: index - 1,
        startTime: startIndex > 0 ? items[startIndex - 1].end.userTime : startTime,
        endTime: next?.start.userTime ?? endTime,
      })
    }
    startIndex = index + 1
  }
  return chunks
}

export const toAlignerInput = (
  chunks: readonly AlignmentChunk[],
  items: readonly TranscriptItem[],
): AlignerSegment[] =>
  chunks.map(({ startIndex, endIndex, startTime, endTime }) => ({
    start: startTime,
    end: endTime,
    text: items
      .slice(startIndex, endIndex + 1)
      .map(item => item.displayText)
      .join(' '),
  }))

interface ProcessorChunk {
  startTime: VerboloTime
  endTime: VerboloTime
}

/** Each chunk has its speech with the whole silence on both sides, so neighbours share one. */
export function getChunksForTranscriptProcessor(
  items: readonly TranscriptItem[],
  audioDuration: VerboloTime,
  minSilenceToChunkInSeconds = lineBreakGap,
): ProcessorChunk[] {
  if (items.length === 0) return []
  const zero = VerboloTime.fromEditTime(0, audioDuration.editRate)
  const silences = getSilencesGreaterThanMinSilence(items, audioDuration, minSilenceToChunkInSeconds)
  if (silences.length === 0 || items.every(item => item.isSpeechGap))
    return [{ startTime: zero, endTime: audioDuration }]

  if (silences[0].start.editTime > 0) silences.unshift({ start: zero, end: zero })
  if (silences[silences.length - 1].end.editTime < audioDuration.editTime) {
    silences.push({ start: audioDuration, end: audioDuration })
  }
  return silences.slice(1).map(({ end }, index) => ({ startTime: silences[index].start, endTime: end }))
}

/** Whatever lies between two spoken items, before the first or behind the last. */
function getSilencesGreaterThanMinSilence(
  items: readonly TranscriptItem[],
  audioDuration: VerboloTime,
  seconds: Seconds,
) {
  const { editRate } = audioDuration
  const spoken = items.filter(item => !item.isSpeechGap)
  const shortest = VerboloTime.getEditTimeFromUserTime(seconds, editRate)
  return [VerboloTime.fromEditTime(0, editRate), ...spoken.map(item => item.end)]
    .map((start, index) => ({ start, end: spoken[index]?.start ?? audioDuration }))
    .filter(({ start, end }) => end.editTime - start.editTime > shortest)
}
