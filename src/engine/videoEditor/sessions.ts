import type { FileAccess } from '../media/FileAccess'
import type { Metadata } from '../project/history/Metadata'

/**
 * A session map is a JSON object of paths by session id, which the video editor writes too. No text is an empty map.
 * Throws for all else: who wrote over it would wipe the other sessions, or a file that is no map at all.
 */
export function parseSessionMap(text: string | null): Map<string, string> {
  if (!text?.trim()) return new Map()
  const map: unknown = JSON.parse(text.trim())
  const isRecord = typeof map === 'object' && map !== null && !Array.isArray(map)
  if (!isRecord || Object.values(map).some(entry => typeof entry !== 'string')) {
    throw new Error('The file is no session map.')
  }
  return new Map(Object.entries(map))
}

export const formatSessionMap = (map: ReadonlyMap<string, string>) => JSON.stringify(Object.fromEntries(map))

/** Removes a project's link data and its entry in the map. It is unlinked also when the map makes this throw. */
export function endSession(metadata: Metadata, files: FileAccess, sessionMapPath: string): void {
  const sessionId = metadata.get('kvbKelvistaSessionId')
  for (const key of metadata.keys()) if (key.startsWith('kvb')) metadata.remove(key)
  const map = parseSessionMap(files.readTextNow(sessionMapPath))
  if (map.delete(sessionId)) files.writeTextNow(sessionMapPath, formatSessionMap(map))
}
