import { giveWay } from '../../../../engine/giveWay'
import { TranscriptItem } from '../../transcript/TranscriptItem'
import { VerboloTime } from '../../transcript/VerboloTime'
import { getFenra } from '../engine/getFenra'

const WORDS_AT_A_TIME = 2000

/**
 * Reads a project's text and its words as opening does, and throws what that would. Hours of speech take a while: the
 * page gets its turns in between.
 */
export async function readBack(text: string, baseFolder: string): Promise<void> {
  await giveWay()
  const project = getFenra().createProjectFromJson(text, baseFolder)
  try {
    await giveWay()
    for (const [index, { time, value }] of project.transcription.allData().entries()) {
      if (index % WORDS_AT_A_TIME === 0) await giveWay()
      const start = VerboloTime.fromEditTime(time, project.editRate)
      TranscriptItem.fromFenraDataString(value, start, start)
    }
  } finally {
    project.dispose()
  }
}
