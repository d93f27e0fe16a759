import type { FetchableModel } from '../../protocols/installedModels'
import type { ShowProgress } from '../recognition/models/download'
import { findWhisper, getDefaultWhisper } from '../recognition/models/installedModels'

interface ModelSource {
  /** Whether it could be of use, and isn't here. */
  isMissing(): boolean
  fetch(showProgress: ShowProgress): Promise<void>
}

/** What the window can have fetched, beside the models that the first start gets. */
export const modelSources: Readonly<Record<FetchableModel, ModelSource>> = {
  englishSpeech: createWhisperSource('en'),
  foreignSpeech: createWhisperSource('fr'),
}

function createWhisperSource(language: string): ModelSource {
  return {
    isMissing() {
      const wanted = getDefaultWhisper(language)
      return wanted !== undefined && findWhisper(language) !== wanted.folder
    },
    async fetch(showProgress) {
      const wanted = getDefaultWhisper(language)
      if (!wanted) throw new Error('Another model was chosen.')
      const { fetchWhisper } = await import('../recognition/models/fetchWhisper')
      await fetchWhisper(wanted.name, wanted.folder, showProgress)
    },
  }
}
