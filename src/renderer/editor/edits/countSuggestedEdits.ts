import { rememberLast } from '../../foundation/values/rememberLast'
import type { Transcript } from '../../model/transcript/Transcript'
import type { FillerMode } from '../../model/transcript/TranscriptItem'

export type SuggestedEditCounts = ReturnType<Transcript['getSuggestedEditCounts']>

/** Once for each transcript: command states and the header both ask after every edit. */
export const countSuggestedEdits = rememberLast((transcript: Transcript, mode: FillerMode) =>
  transcript.getSuggestedEditCounts(mode),
)
