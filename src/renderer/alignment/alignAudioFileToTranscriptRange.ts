import type { EditTime } from '../../engine/times'
import { verbolo_analytics_default } from '../foundation/cloud/verboloAnalytics'
import { Settings } from '../foundation/settings/Settings'
import type { CancelToken } from '../foundation/tasks/cancellation'
import { UserCanceledError } from '../foundation/tasks/errors'
import { Transcript } from '../model/transcript/Transcript'
import { TranscriptItem } from '../model/transcript/TranscriptItem'
import { VerboloTime } from '../model/transcript/VerboloTime'
import { type AlignmentChunk, toAlignerInput } from './alignmentChunks'
import { realignWordsPreservingSilenceWords } from './realignment/realignWords'
import type { AlignerSegment, AlignerStrategy, AlignmentOutcome } from './strategies/AlignerStrategy'

/**
 * Gives the items with the times at which they are heard, or fails for all of them. Times count from the start of the
 * strategy's sound. It ends with the strategy's clean-up: who has further
 * ranges for it passes `{ ...strategy, cleanup: undefined }`.
 */
export async function alignAudioFileToTranscriptRange(
  strategy: AlignerStrategy,
  editRate: number,
  itemsInRange: readonly TranscriptItem[],
  startTime: EditTime,
  endTime: EditTime,
  cancelToken: CancelToken,
  alignmentChunks: readonly AlignmentChunk[],
): Promise<TranscriptItem[]> {
  const start = VerboloTime.fromEditTime(startTime, editRate)
  const end = VerboloTime.fromEditTime(endTime, editRate)
  const startedAt = Date.now()
  const report = (status: 'completed' | 'canceled' | 'failed') =>
    verbolo_analytics_default.alignmentAttempted({
      status,
      'media duration': end.userTime - start.userTime,
      words: Transcript.findWordsEditTime(startTime, endTime, false, itemsInRange).length,
      'process duration': Date.now() - startedAt,
      'aligner engine': strategy.engineName,
    })

  async function align() {
    const segments = toAlignerInput(alignmentChunks, itemsInRange)
    const outcome = await strategy.align(segments, cancelToken)
    try {
      if (outcome.isErr()) throw outcome.error.error
      const items = realignWordsPreservingSilenceWords(start, end, itemsInRange, outcome.value.alignedWords)
      if (items[0].start.editTime > startTime) {
        items.unshift(new TranscriptItem({ start, end: items[0].start, isGap: true }))
      }
      report('completed')
      return items
    } catch (error) {
      report(error === UserCanceledError ? 'canceled' : 'failed')
      throw error
    } finally {
      await exportInputsIfEnabled(strategy, segments, outcome)
    }
  }

  try {
    if (Settings.errorSimulation.failTranscriptionAlignment) {
      throw new Error('This is a simulated error in aligner-entry-point.')
    }
    if (alignmentChunks.length > 0) return await align()
    console.info('Alignment will be skipped since there are no alignable chunks')
    return [...itemsInRange]
  } finally {
    await strategy.cleanup?.()
  }
}

async function exportInputsIfEnabled(
  strategy: AlignerStrategy,
  segments: readonly AlignerSegment[],
  outcome: AlignmentOutcome,
) {
  if (!Settings.debugExportAlignerInputs || Settings.headlessMode) return
  console.warn('Exporting aligner inputs for testing outside of Verbolo')
  await strategy.debugExport(segments, outcome)
}
