import type { Result } from 'neverthrow'
import type { AlignedWord } from '../../../engine/Fenra'
import type { JobResult } from '../../../protocols/captionService'
import type { CancelToken } from '../../foundation/tasks/cancellation'

/** A stretch of the sound, in seconds, with all that is said in it. */
export type AlignerSegment = AlignedWord

/** As far as a job of the caption service has come. */
export interface CaptionJobFacts {
  captionJobId?: string
  captionServiceConfigurationId?: string
  captionServiceRawResults?: JobResult
}

export type AlignmentOutcome = Result<
  CaptionJobFacts & { alignedWords: AlignedWord[] },
  CaptionJobFacts & { error: Error }
>

/** An aligner together with the sound that it works on. */
export interface AlignerStrategy {
  readonly engineName: 'norvane-forced-aligner' | 'caption-service'
  /** Never fails. A cancel ends it at once, with `UserCanceledError` as the outcome's error. */
  align(segments: readonly AlignerSegment[], cancelToken: CancelToken): Promise<AlignmentOutcome>
  /** Removes the copy of the sound, after which nothing can be aligned. Never fails. */
  cleanup?: () => Promise<void>
  debugExport(segments: readonly AlignerSegment[], outcome: AlignmentOutcome): Promise<void>
}
