import type { Project } from '../../../engine/Fenra'
import { editRates } from '../../foundation/constants'
import { Transcript } from '../transcript/Transcript'
import { TranscriptModel } from '../transcript/TranscriptModel'
import { getFenra } from './engine/getFenra'
import { KelvistaModel } from './engine/KelvistaModel'
import { currentProjectVersion, type Metadata, MetadataModel } from './metadata/MetadataModel'
import { VolumeModel } from './sound/VolumeModel'
import { VerboloProject } from './VerboloProject'

const { audio22050, audio44100, audio48000, audio88200, flicksPerSecond } = editRates
const ratesRelatedTo44100: readonly number[] = [audio22050, audio44100, audio88200]

/** A project's sample rate for an audio device's. Both possible ones are multiples of 30, the video frame rate. */
export const getAdjustedSampleRate = (inputSampleRate: number) =>
  ratesRelatedTo44100.includes(inputSampleRate) ? audio44100 : audio48000

/** An empty project of the engine. Who makes it disposes it, or gives it to the project that is made over it. */
export function makeFenraProject(audioSampleRate: number, includeVsts: boolean): Project {
  return getFenra().createProject(flicksPerSecond, getAdjustedSampleRate(audioSampleRate), includeVsts)
}

/** The project owns the engine's project from now on. */
export function makeVerboloProjectFromFenraProject(
  csProject: Project,
  storageDirectory: string | null,
  metadata: Metadata = { verboloProjectVersion: currentProjectVersion },
): VerboloProject {
  const volumeModel = new VolumeModel(csProject)
  return new VerboloProject(
    new KelvistaModel(csProject),
    new TranscriptModel(csProject, volumeModel, new Transcript([])),
    new MetadataModel(csProject),
    volumeModel,
    storageDirectory,
    metadata,
  )
}

/** A new, empty project. */
export const makeVerboloProject = (
  audioSampleRate: number,
  storageDirectory: string | null,
  includeVsts: boolean,
) => makeVerboloProjectFromFenraProject(makeFenraProject(audioSampleRate, includeVsts), storageDirectory)
