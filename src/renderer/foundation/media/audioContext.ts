let audioContext: AudioContext | undefined

/** The page's one context for all that listens. It has the output device's sample rate, which needn't be a project's. */
export function getAudioContext(): AudioContext {
  audioContext ??= new AudioContext()
  return audioContext
}
