type Version = readonly [major: number, minor: number, patch: number]

/** Reads "2027.0.2"; what follows a "-" or a "+" is not looked at. */
function parseVersion(text: string): Version | undefined {
  const match = /^v?(\d+)\.(\d+)\.(\d+)(?:[-+][\w.+-]+)?$/.exec(text.trim())
  return match ? [Number(match[1]), Number(match[2]), Number(match[3])] : undefined
}

/** The first number in which `version` is ahead of `other`. None where it isn't, or where one of them is no version. */
export function getLeadOver(version: string, other: string): 'major' | 'minor' | 'patch' | undefined {
  const [ours, theirs] = [parseVersion(version), parseVersion(other)]
  if (!ours || !theirs) return undefined
  const index = ours.findIndex((number, at) => number !== theirs[at])
  return index >= 0 && ours[index] > theirs[index] ? (['major', 'minor', 'patch'] as const)[index] : undefined
}
