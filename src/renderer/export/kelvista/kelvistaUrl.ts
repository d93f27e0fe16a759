import { sendCommand } from '../../foundation/commands/commandBus'
import { norvaneAudioImport, uriSchemes } from '../../foundation/constants'
import type { LegacyProtocolVersion } from '../../foundation/kelvistaVersions'

type ProtocolVersion = LegacyProtocolVersion | 'v4'
type Query = Record<string, string>

/** The video editor doesn't take a "+" for a space. */
const getQueryString = (query: Query) => new URLSearchParams(query).toString().replaceAll('+', '%20')

export const createKelvistaUrl = (query: Query, version: ProtocolVersion) =>
  `${uriSchemes.kelvista}://${version}/${norvaneAudioImport}?${getQueryString(query)}`

/** Nothing comes back, so all that the address names has to be written by now. */
export function openKelvistaUrl(query: Query, version: ProtocolVersion): void {
  sendCommand('openExternal', createKelvistaUrl(query, version))
}
