import type { StatsLoader } from '../Fenra'
import type { MediaLibrary } from './MediaLibrary'

export function createStatsLoader(library: MediaLibrary, file: string): StatsLoader {
  const info = library.probe(file)
  return {
    hasVideoTrack: () => info.hasPictures,
    hasAudioTrack: () => info.hasSound,
    duration: () => info.duration,
    width: () => info.width,
    height: () => info.height,
    isBrokenOff: () => info.isBrokenOff ?? false,
  }
}
