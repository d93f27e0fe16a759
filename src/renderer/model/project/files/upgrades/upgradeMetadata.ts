import type { Metadata, MetadataKey } from '../../metadata/MetadataModel'

const newNames: Record<string, MetadataKey> = {
  kelvistaProjectPath: 'kvbKelvistaProjectPath',
  kelvistaSessionId: 'kvbKelvistaSessionId',
  sourceAudio: 'kvbSourceAudioPath',
  sourceMediaType: 'kvbSourceMediaType',
}

/** Of files from before the engine's project was the whole file. */
export function upgradeMetadata(old: Readonly<Record<string, string>>): Metadata {
  const metadata: Metadata = { verboloProjectVersion: old.verboloProjectVersion || '0' }
  for (const [oldName, newName] of Object.entries(newNames)) {
    if (old[oldName]) metadata[newName] = old[oldName]
  }
  return metadata
}
