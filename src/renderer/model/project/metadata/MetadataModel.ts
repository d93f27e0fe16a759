import type { Project } from '../../../../engine/Fenra'
import { ORIGINAL_KEY } from '../../../../engine/videoEditor/EditList'

/** The format of the project files that are written now. */
export const currentProjectVersion = '20'

/** What a project remembers beside its tracks, all of it as text. */
const metadataKeys = [
  'verboloProjectVersion',
  'projectLanguage',
  'width',
  'height',
  /** A JSON list of the ids of words that aren't to be called repeated. */
  'ignoreRepeatedWordsId',
  'kvbKelvistaProjectPath',
  'kvbKelvistaSessionId',
  'kvbSourceAudioPath',
  'kvbSourceMediaType',
  'kvbCaptions',
  'kvbEditListPath',
  'kvbPayloadPath',
  'kvbExportAudioPath',
  'kvbOriginalName',
  'kvbSessionMapPath',
] as const
export type MetadataKey = (typeof metadataKeys)[number]
export type Metadata = Partial<Record<MetadataKey, string>>

/** The link to the video editor. */
export const kvbMetadataKeys = metadataKeys.filter(key => key.startsWith('kvb'))

type MetadataProject = Pick<Project, 'getMetadata' | 'setMetadata' | 'setMetadataWithUndo' | 'removeMetadata'>

/** The engine keeps the metadata and saves it with the project. A value that was never set is the empty text. */
export class MetadataModel {
  private readonly csProject: MetadataProject

  constructor(csProject: MetadataProject) {
    this.csProject = csProject
  }

  getMetadata(key: MetadataKey): string {
    return this.csProject.getMetadata(key)
  }

  /** Whether the value is a new one. */
  setMetadata(key: MetadataKey, value: string, addToUndoStack = false): boolean {
    if (this.getMetadata(key) === value) return false
    if (addToUndoStack) this.csProject.setMetadataWithUndo(key, value)
    else this.csProject.setMetadata(key, value)
    return true
  }

  removeMetadata(key: MetadataKey): void {
    this.csProject.removeMetadata(key)
  }

  removeKVBMetadata(): void {
    for (const key of kvbMetadataKeys) this.removeMetadata(key)
    this.csProject.removeMetadata(ORIGINAL_KEY)
  }

  /** Returns what makes the link to the video editor again what it is now, and tells whether it had changed. */
  rememberLink(): () => boolean {
    const { csProject } = this
    const link = [...kvbMetadataKeys, ORIGINAL_KEY].map(key => [key, csProject.getMetadata(key)])
    return () => {
      const changed = link.filter(([key, value]) => csProject.getMetadata(key) !== value)
      for (const [key, value] of changed) csProject.setMetadata(key, value)
      return changed.length > 0
    }
  }
}
