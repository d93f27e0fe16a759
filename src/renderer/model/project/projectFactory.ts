import type { Project } from '../../../engine/Fenra'
import { editRates } from '../../foundation/constants'
import { getFenra } from './getFenra'

const { audio22050, audio44100, audio48000, audio88200, flicksPerSecond } = editRates

/** A project's sample rate for an audio device's. Both possible ones are multiples of 30, the video frame rate. */
export function getAdjustedSampleRate(inputSampleRate: number): number {
  const isRelatedTo44100 = [audio22050, audio44100, audio88200].some(rate => rate === inputSampleRate)
  return isRelatedTo44100 ? audio44100 : audio48000
}

/** An empty project of the engine; who makes it disposes it. */
export function makeFenraProject(audioSampleRate: number, includeVsts: boolean): Project {
  return getFenra().createProject(flicksPerSecond, getAdjustedSampleRate(audioSampleRate), includeVsts)
}
