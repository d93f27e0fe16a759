import type { EditTime } from '../../../engine/times'
import { clamp } from '../../foundation/values/numeric'
import { isMarker } from '../../model/project/edits/scriptPositions'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'

/** Typed words that follow a recorded item in its paragraph. They correct its text: the sound says them too. */
interface TypedRun {
  recorded: TranscriptItem
  typed: TranscriptItem[]
}

/** Not in scenes of a voice or an avatar, where typed words wait to be spoken. */
export function findTypedRuns({ transcriptModel }: VerboloProject): TypedRun[] {
  const runs: TypedRun[] = []
  for (const { paragraphs, ttsData, avatarData } of transcriptModel.sectionsModel.sections) {
    if (ttsData || avatarData) continue
    for (const items of paragraphs) {
      let run: TypedRun | undefined
      items.forEach((item, index) => {
        const previous = items[index - 1]
        if (!item.scriptOnly) run = undefined
        else if (run) run.typed.push(item)
        else if (previous?.isTranscribed && !previous.scriptOnly) {
          run = { recorded: previous, typed: [item] }
          runs.push(run)
        }
      })
    }
  }
  return runs
}

/** Inside a change, and from the last run to the first. Returns where a time has moved by it. */
export function mergeTypedRun(
  project: VerboloProject,
  { recorded, typed }: TypedRun,
  time: EditTime,
): EditTime {
  const start = typed[0].start.editTime
  const end = typed[typed.length - 1].end.editTime
  project.audioModel.rippleDeleteWithNoUndelete(start, end)
  if (typed.some(item => item.displayText !== '')) {
    // A pause or a hesitation is written by its tag; its sign would become a word.
    const texts = [recorded, ...typed].map(item => (isMarker(item) ? item.text : item.displayText))
    project.transcriptModel.replaceWordsWithInterpolatedBoundaries(
      [recorded.asFullMatch()],
      texts.join(' '),
      project.editRate,
    )
  }
  return time - clamp(time - start, 0, end - start)
}
