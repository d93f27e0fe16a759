import { effectParameters, effects, vstPrefix } from '../../engine/effects'
import { getTemporaryRecordingFullPath } from '../foundation/settings/defaultFolders'
import { type CancelToken, raceWithCancellationToken } from '../foundation/tasks/cancellation'
import { makeVerboloProject } from '../model/project/projectFactory'
import type { VerboloProject } from '../model/project/VerboloProject'

const EXCERPT_COUNT = 8
const EXCERPT_SECONDS = 10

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
    const measuring = measureGain(project, token)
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

/** Call it once the words are recognised. The noise remover takes soft fillers for hum: the aligner would miss them. */
export function removeNoiseRemover({ audioModel: { csProject } }: VerboloProject): void {
  if (csProject.getEffects().length > 0) csProject.removeEffect(0)
}

/** Of long sound only excerpts are measured: all of an hour takes a minute, and no recognizer hears the difference. */
async function measureGain(project: VerboloProject, token: CancelToken): Promise<number> {
  const { csProject } = project.audioModel
  const length = project.editIndex(EXCERPT_SECONDS)
  if (csProject.duration <= EXCERPT_COUNT * length) {
    return csProject.calculateNormalizedVolumeForRange(0, csProject.duration, 0)
  }
  const gains: number[] = []
  for (let index = 0; index < EXCERPT_COUNT && !token.aborted; index++) {
    const start = Math.floor((index * csProject.duration) / EXCERPT_COUNT)
    gains.push(await csProject.calculateNormalizedVolumeForRange(start, length, 0))
  }
  // What lies between the excerpts must not clip either.
  const [lowest, highest] = csProject.getMinMax(0, project.sampleCount)
  // 1 is the answer for silence.
  const heard = gains.filter(gain => gain !== 1)
  return heard.length > 0 ? Math.min(...heard, 1 / Math.max(-lowest, highest)) : 1
}

/** On the engine's project itself: the analytics would take it for an effect that the user has added. */
function noiseRemoverForImportIfAvailable({ audioModel: { csProject } }: VerboloProject): boolean {
  if (!csProject.getVSTs().includes(effects.noiseRemover.slice(vstPrefix.length))) return false
  csProject.addEffect(effects.noiseRemover, false)
  for (const [name, value] of Object.entries(noiseRemoverSettings))
    csProject.setEffectParameterValue(0, name, value)
  return true
}
