import { rememberLast } from '../../foundation/values/rememberLast'
import type { SuggestedEdits } from '../../model/project/edits/SuggestedEdits'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { Transcript } from '../../model/transcript/Transcript'
import type { FillerMode } from '../../model/transcript/TranscriptItem'

export type SuggestedEditCounts = ReturnType<SuggestedEdits['countAll']>

/**
 * Once for each transcript: command states and the header both ask after every edit. Once more when the sound can be
 * read, as music in it is no pause.
 */
export const countSuggestedEdits = rememberLast(
  ({ suggestedEdits }: VerboloProject, _transcript: Transcript, mode: FillerMode, _soundIsReady: boolean) =>
    suggestedEdits.countAll(mode),
)
