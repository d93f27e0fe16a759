import { type FillerMode, TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { palette } from '../../../resources/palette'

// In pixels from the top of a line.
export const textBand = { y: 25, height: 30 }
/** Puts the small letters in the middle of the band. */
export const textBaseline = 47
export const waveformBand = { y: 60, height: 20 }

export function getTextColor(word: TranscriptItem, isBeingPlayed: boolean, fillerMode: FillerMode): string {
  if (isBeingPlayed) return palette.activeAccent
  if (word.isIncoming) return palette.warning
  if (word.scriptOnly || (word.hasSilence && !word.hasNonSilence)) return 'white'
  return TranscriptItem.isFillerWord(word, fillerMode) ? palette.fillerWordColor : palette.accentYellow
}

const white = (opacity: number) => `rgba(255, 255, 255, ${opacity})`

export function getWaveformColor(isSelected: boolean, isActive: boolean, scriptingMode: boolean): string {
  if (scriptingMode) return white(isSelected ? 0.3 : 0.1)
  return isSelected ? palette.accentYellow : white(isActive ? 0.3 : 0.1)
}

/** Drawn over the word's own waveform. */
export const getSelectedPartColor = (scriptingMode: boolean) =>
  scriptingMode ? white(0.22) : palette.accentYellow
