import type { VerboloProject } from '../../VerboloProject'
import { upgradeSectionData } from './upgradeSectionData'

interface OldData {
  ttsData?: { config?: { provider?: string; model?: string } }
}

export function migrateTtsProviderModelNames(project: VerboloProject): void {
  upgradeSectionData<OldData>(project, ({ ttsData }) => {
    const { provider, model } = ttsData?.config ?? {}
    if (provider !== 'elevenlabs' || model !== 'multilingual-v2') return null
    return { ttsData: { ...ttsData, config: { ...ttsData?.config, model: 'elevenMultilingualV2' } } }
  })
}
