import type { FileVersion } from '../../renderer/foundation/system/nodeShim'

/** Reads "27.0.2.1234" without its build number; null where there are fewer than three numbers. */
export function parseFileVersion(text = ''): FileVersion | null {
  const parts = /^(\d+)\.(\d+)\.(\d+)/.exec(text.trim())
  return parts && { major: Number(parts[1]), minor: Number(parts[2]), patch: Number(parts[3]) }
}
