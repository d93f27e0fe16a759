import { err, ok, type Result } from 'neverthrow'
import { norvaneAudioImport } from '../../foundation/constants'
import { readFile } from '../../foundation/system/files'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { confirmNetworkSources } from '../../model/project/files/mediaMessages'

/** Media that the video editor sends. Any web page can send such an address too. */
export interface KelvistaImportData {
  readonly payloadVersion?: '1.0.0' | '1.1.0' | '2.0.0'
  readonly sourceAudioFile: string
  readonly sourceMediaType: string
  readonly kelvistaProjectPath: string | null
  readonly kelvistaSessionId: string | null
  readonly continuousEditing: boolean
  readonly sessionMapFile?: string
}

type Read = Result<KelvistaImportData, Error>

const checkIfProtocolIsVersion = (url: URL, version: string) =>
  url.host === version || url.pathname.endsWith(`${version}/${norvaneAudioImport}`)

export async function readVerboloUrl(url: URL): Promise<Read> {
  try {
    await confirmNetworkSources(['filePath', 'protocolDataPath'].map(key => url.searchParams.get(key) ?? ''))
  } catch (error) {
    return err(getErrorFromUnknown(error))
  }
  if (checkIfProtocolIsVersion(url, 'v1')) return v1VerboloProtocolReader(url)
  if (checkIfProtocolIsVersion(url, 'v2')) return v2VerboloProtocolReader(url)
  return err(new Error('Protocol not implemented'))
}

function v1VerboloProtocolReader({ searchParams }: URL): Read {
  const sourceAudioFile = searchParams.get('filePath')
  if (!sourceAudioFile) return err(new Error('No audio file to import'))
  return ok({
    sourceAudioFile,
    sourceMediaType: 'audio',
    kelvistaProjectPath: searchParams.get('projectPath'),
    kelvistaSessionId: searchParams.get('sessionId'),
    continuousEditing: false,
  })
}

async function v2VerboloProtocolReader({ searchParams }: URL): Promise<Read> {
  const file = searchParams.get('protocolDataPath')
  if (!file) return err(new Error(`Bad search params: ${searchParams}`))
  try {
    const media = readPayload(JSON.parse(await readFile(file)))
    if (media.isOk())
      await confirmNetworkSources([media.value.sourceAudioFile, media.value.sessionMapFile ?? ''])
    return media
  } catch (error) {
    return err(getErrorFromUnknown(error))
  }
}

function readPayload(payload: Record<string, unknown>): Read {
  const text = (key: string) => (typeof payload[key] === 'string' ? payload[key] : '')
  const { version } = payload
  const media = {
    sourceAudioFile: text('filePath'),
    sourceMediaType: text('sourceMediaType'),
    kelvistaSessionId: text('sessionID') || null,
  }
  if (version === '2.0.0') {
    const session = { continuousEditing: true, sessionMapFile: text('sessionMapFile') }
    return ok({ payloadVersion: version, ...media, kelvistaProjectPath: null, ...session })
  }
  if (version !== '1.0.0' && version !== '1.1.0') {
    return err(new Error(`Unsuported protocol payload version: ${version}`))
  }
  return ok({
    payloadVersion: version,
    ...media,
    kelvistaProjectPath: text('projectPath') || null,
    continuousEditing: payload.continuousEditing === true,
  })
}
