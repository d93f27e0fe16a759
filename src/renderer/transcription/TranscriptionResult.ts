import type { EditTime, Seconds } from '../../engine/times'
import type { UpdatedSectionTime } from '../model/transcript/sections/SectionsModel'
import type { TranscriptItem } from '../model/transcript/TranscriptItem'

/** What became of one stretch of sound. The times of its items count from the start of what was transcribed. */
export interface TranscriptionResult {
  readonly didTranscribe: boolean
  /** Why it didn't, where the service has told. */
  readonly reason?: string
  readonly didAlign: boolean
  /** More words in a second than anybody says: the recognizer went wrong here. */
  readonly hasTranscriptScrunch: boolean
  readonly transcriptItems: readonly TranscriptItem[]
  readonly start: Seconds
  readonly end: Seconds
}

/** Where scenes and paragraphs are to start, counting like the items' times. */
export interface BreakTimes {
  readonly updatedSectionTimes: readonly UpdatedSectionTime[]
  readonly newParagraphTimes: readonly EditTime[]
}
