import { getBaseLanguageCode } from '../../../../resources/languages'
import type { VerboloProject } from '../../VerboloProject'
import { upgradeSectionData } from './upgradeSectionData'

interface OldParameters {
  voiceModel?: string
  langFamily?: string
  style?: unknown
  speed?: unknown
  pitch?: unknown
}

interface OldData {
  ttsData?: { textHash?: string; config?: { provider?: string; params?: OldParameters } }
}

/** The settings of a voice moved into a record of their own. */
export function upgradeMicrosoftTtsConfigToV2Format(project: VerboloProject): void {
  upgradeSectionData<OldData>(project, ({ ttsData }) => {
    const params = ttsData?.config?.params
    if (!params) return null
    if (ttsData.config?.provider !== 'microsoft') {
      console.debug('Skipping config upgrade for non-Microsoft provider')
      return null
    }
    const { voiceModel, langFamily = '', style, speed, pitch } = params
    const config = {
      provider: 'microsoft',
      params: {
        voiceId: voiceModel,
        language: getBaseLanguageCode(langFamily),
        settings: { style, speed, pitch },
      },
    }
    return { ttsData: { textHash: ttsData.textHash ?? '', config } }
  })
}
