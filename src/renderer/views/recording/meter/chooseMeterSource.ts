import type { SettingsValues } from '../../../foundation/settings/defaultSettings'

interface MeterChoice {
  /** Null while the meter rests. */
  source: 'microphone' | 'output' | null
  showsGain: boolean
}

export function chooseMeterSource(
  behavior: SettingsValues['volumeMeterBehavior'],
  isRecording: boolean,
  isPlaying: boolean,
): MeterChoice {
  switch (behavior) {
    case 'micRecording':
      return { source: isRecording ? 'microphone' : null, showsGain: isRecording }
    case 'micAlways':
      return { source: 'microphone', showsGain: true }
    case 'output':
      return { source: isPlaying ? 'output' : null, showsGain: false }
    case 'smart':
      return { source: isPlaying ? 'output' : 'microphone', showsGain: false }
  }
}
