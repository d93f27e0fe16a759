import { err } from 'neverthrow'
import type { EditTime } from '../../../../../engine/times'
import { createSentenceHashesForSection } from '../../../transcript/speech/sentenceHashes'
import type { VerboloProject } from '../../VerboloProject'
import { upgradeSectionData } from './upgradeSectionData'

interface OldData {
  ttsData?: { config?: unknown }
}

/** Generated speech remembered its text sentence by sentence, so that one sentence can be spoken anew. */
export function migrateSectionHashesToSentenceHashes(project: VerboloProject): void {
  upgradeSectionData<OldData>(
    project,
    ({ ttsData }, time) =>
      ttsData && { ttsData: { config: ttsData.config, sentenceHashes: createHashes(project, time) } },
  )
}

function createHashes({ transcriptModel }: VerboloProject, time: EditTime): string[] {
  const section = transcriptModel.sectionsModel.getSectionAtTime(time)
  const hashes = section ? createSentenceHashesForSection(section) : err('There is no such section')
  if (hashes.isOk()) return hashes.value
  console.warn(`Failed to create sentence hashes for section at time ${time}: ${hashes.error}`)
  return []
}
