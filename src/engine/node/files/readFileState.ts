import { statSync } from 'node:fs'
import type { MediaInfo } from '../../media/MediaLibrary'

/** Never fails: a missing file has a version of its own, and no bytes. */
export function readFileState(path: string): Pick<MediaInfo, 'version' | 'fileSize'> {
  try {
    const { size, mtimeMs } = statSync(path)
    return { version: `${size} ${mtimeMs}`, fileSize: size }
  } catch {
    return { version: 'missing', fileSize: 0 }
  }
}
