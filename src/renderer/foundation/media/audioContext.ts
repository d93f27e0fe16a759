import { Settings } from '../settings/Settings'

let audioContext: AudioContext | undefined

/** The page's one context for all that listens. It has the output device's sample rate, which needn't be a project's. */
export function getAudioContext(): AudioContext {
  if (!audioContext) {
    audioContext = new AudioContext()
    Settings.audioSampleRate = audioContext.sampleRate
    console.info('Audio context sample rate:', audioContext.sampleRate)
  }
  return audioContext
}

/** The last run's, if there was one: a context can't be made before the system's sound has started, which takes a while. */
export const getLastSampleRate = () => Settings.audioSampleRate ?? getAudioContext().sampleRate
