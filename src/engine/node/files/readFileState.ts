import { statSync } from 'node:fs'
import type { MediaInfo } from '../../media/MediaLibrary'
import { drives } from './drives'

/** Never fails: a missing file has a version of its own, and no bytes. */
export function readFileState(path: string): Pick<MediaInfo, 'version' | 'fileSize'> {
  const missing = { version: 'missing', fileSize: 0 }
  if (drives.isSilent(path)) return missing
  try {
    const { size, mtimeMs } = statSync(path)
    return { version: `${size} ${mtimeMs}`, fileSize: size }
  } catch {
    return missing
  }
}
