import { updateRepeatWordsInTranscript } from '../../edits/findRepeatPhrases'
import { currentProjectVersion } from '../../metadata/MetadataModel'
import type { VerboloProject } from '../../VerboloProject'
import { upgradeToSeparateTracks } from './upgrade07SeparateTracks'
import { moveSectionDataToFenraKeyframes } from './upgrade08SectionKeyframes'
import { replaceKlevgrandNoiseReductionWithAccusonous } from './upgrade09NoiseReduction'
import { setIsTranscribedAndIsAlignedForSectionKeyframes } from './upgrade10SectionFlags'
import { updatedVolumeKeyframesToLRDoubleParameter } from './upgrade11VolumeSteps'
import { updateBypassToIsEnabled } from './upgrade12EnabledEffects'
import { updateTtsMetadataFormat } from './upgrade15SpeechProviders'
import { upgradeMicrosoftTtsConfigToV2Format } from './upgrade17MicrosoftVoices'
import { migrateSectionHashesToSentenceHashes } from './upgrade18SentenceHashes'
import { migrateTtsProviderModelNames } from './upgrade19SpeechModelNames'
import { migrateAvatarProviderOptions } from './upgrade20AvatarOptions'

type Upgrade = (project: VerboloProject) => void | Promise<void>

/**
 * Each brings a project to its version from the one before. Add a new one at the end, with a sample of a project that
 * needs it, and raise `currentProjectVersion`. Those that are here never change: people open files of every age.
 */
const upgrades: readonly [version: number, upgrade: Upgrade][] = [
  [5, project => project.audioModel.fillGapsWithSilentMedia()],
  [6, project => project.transcriptEdits.processSectionBreaks(project.transcript, 0, project.transcript.end)],
  [7, upgradeToSeparateTracks],
  [8, moveSectionDataToFenraKeyframes],
  [9, replaceKlevgrandNoiseReductionWithAccusonous],
  [10, setIsTranscribedAndIsAlignedForSectionKeyframes],
  [11, updatedVolumeKeyframesToLRDoubleParameter],
  [12, updateBypassToIsEnabled],
  [14, project => project.audioModel.unloadUnusedSources()],
  [15, updateTtsMetadataFormat],
  [16, project => updateRepeatWordsInTranscript(project, false)],
  [17, upgradeMicrosoftTtsConfigToV2Format],
  [18, migrateSectionHashesToSentenceHashes],
  [19, migrateTtsProviderModelNames],
  [20, migrateAvatarProviderOptions],
]

/** Brings a project that was just read up to date, before anyone sees it. Whether there was something to do. */
export async function upgradeProjectIfNecessary(project: VerboloProject): Promise<boolean> {
  const version = Number.parseInt(project.metadata.getMeta('verboloProjectVersion'), 10)
  const missing = upgrades.filter(([introduced]) => version < introduced)
  for (const [, upgrade] of missing) await upgrade(project)
  if (missing.length > 0) finish(project)
  // A file of a newer version keeps its number: that version mustn't upgrade it a second time.
  if (!(version > Number(currentProjectVersion))) {
    project.metadata.setMeta('verboloProjectVersion', currentProjectVersion)
  }
  return missing.length > 0
}

function finish(project: VerboloProject): void {
  project.transcriptModel.updateTranscriptFromFenra(false)
  project.updateTimeStamp(true)
  const { first } = project.transcript
  if (first && first.start.editTime !== 0) {
    project.transcriptEdits.processPausesWithSectionTracking(project.transcript, 0, project.duration, true)
  }
  project.clearUndoStack()
}
