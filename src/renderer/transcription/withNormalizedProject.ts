import { effectParameters, effects, vstPrefix } from '../../engine/effects'
import { getTemporaryRecordingFullPath } from '../foundation/settings/defaultFolders'
import { type CancelToken, raceWithCancellationToken } from '../foundation/tasks/cancellation'
import { makeVerboloProject } from '../model/project/projectFactory'
import type { VerboloProject } from '../model/project/VerboloProject'

const noiseRemoverSettings = {
  [effectParameters.processing]: 0.6,
  [effectParameters.frequencyFocus]: 0,
  [effectParameters.humBuzzControl]: 0,
  [effectParameters.outputGain]: 0.4,
}

/** Lends a project that holds only this file, as loud and clean as recognition likes it. The user's stays untouched. */
export async function withNormalizedProject<Value>(
  file: string,
  sampleRate: number,
  token: CancelToken,
  use: (project: VerboloProject) => Promise<Value>,
): Promise<Value> {
  const folder = await getTemporaryRecordingFullPath()
  if (folder.isErr()) throw new Error('Temporary recording path not set')
  const project = makeVerboloProject(sampleRate, folder.value, true)
  try {
    project.audioEdits.rippleInsert(0, file, {})
    const { csProject } = project.audioModel
    const measuring = csProject.calculateNormalizedVolumeForRange(0, csProject.duration, 0)
    csProject.setVolumeInRange(
      0,
      csProject.duration,
      await raceWithCancellationToken(measuring, () => {}, token),
    )
    if (!noiseRemoverForImportIfAvailable(project)) console.warn('Could not apply noise removal')
    return await use(project)
  } finally {
    project.dispose()
  }
}

/** On the engine's project itself: the analytics would take it for an effect that the user has added. */
function noiseRemoverForImportIfAvailable({ audioModel: { csProject } }: VerboloProject): boolean {
  if (!csProject.getVSTs().includes(effects.noiseRemover.slice(vstPrefix.length))) return false
  csProject.addEffect(effects.noiseRemover, false)
  for (const [name, value] of Object.entries(noiseRemoverSettings))
    csProject.setEffectParameterValue(0, name, value)
  return true
}
