// Which video editor is installed, and what it can do.
import { KelvistaVersionThreasholds, uriSchemes } from './constants'
import { getApplicationInfoForProtocol, getFileVersion } from './messages/systemRequests'
import { Settings } from './settings/Settings'
import type { FileVersion } from './system/nodeShim'

/** For each major version of the video editor, the oldest one that can take an export. */
export const minimumKelvistaVersionPerMajorForExport: Readonly<
  Record<number, { minor: number; patch: number } | undefined>
> = {
  27: { minor: 0, patch: 0 },
  26: { minor: 0, patch: 0 },
  25: { minor: 0, patch: 0 },
  24: { minor: 0, patch: 0 },
  23: { minor: 0, patch: 0 },
  22: { minor: 1, patch: 1 },
  21: { minor: 0, patch: 0 },
}

/** Null when none is installed, or its version can't be read. */
export async function getKelvistaInstallStatus(): Promise<FileVersion | null> {
  try {
    const { path } = await getApplicationInfoForProtocol(`${uriSchemes.kelvista}://`)
    const version = await getFileVersion(path)
    // Some are named after their year.
    return version && version.major > 2000 ? { ...version, major: version.major - 2000 } : version
  } catch {
    return null
  }
}

export const isVersionGreaterOrEqual = (one: FileVersion, other: FileVersion) =>
  (one.major - other.major || one.minor - other.minor || one.patch - other.patch) >= 0

export function doesKelvistaVersionSupportExport(installed: FileVersion): boolean {
  const minimum = minimumKelvistaVersionPerMajorForExport[installed.major]
  return minimum !== undefined && isVersionGreaterOrEqual(installed, { ...installed, ...minimum })
}

/** For a major version that we don't know, the oldest of all that can take an export. */
export function getKelvistaVersionNeededForExport({ major }: FileVersion): string {
  const minimum = minimumKelvistaVersionPerMajorForExport[major]
  const needed = minimum ? { major, ...minimum } : KelvistaVersionThreasholds.minVersion
  return `${needed.major}.${needed.minor}.${needed.patch}`
}

export type LegacyProtocolVersion = 'v1' | 'v2' | 'v3'

export function getKelvistaProtocolVersion(installed: FileVersion): LegacyProtocolVersion {
  const { videoExport, protocolV2 } = KelvistaVersionThreasholds
  const takesVideo =
    Settings.debugForceExportToKelvistaWithVideo || isVersionGreaterOrEqual(installed, videoExport)
  if (takesVideo) return 'v3'
  return installed.major >= protocolV2.major ? 'v2' : 'v1'
}
