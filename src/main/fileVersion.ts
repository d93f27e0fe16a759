import type { FileVersion } from '../renderer/foundation/nodeShim'

/** Reads "27.0.2.1234" without its build number; null where there are fewer than three numbers. */
export function parseFileVersion(text: string | undefined): FileVersion | null {
  const [major, minor, patch] = (text ?? '').split('.').map(part => Number.parseInt(part, 10))
  if (major === undefined || minor === undefined || patch === undefined) return null
  return { major, minor, patch }
}
