import type { VerboloProject } from '../../VerboloProject'
import { upgradeSectionData } from './upgradeSectionData'

interface OldData {
  ttsData?: { params?: object; textHash?: string }
}

/** Generated speech could come from more than one provider. */
export function updateTtsMetadataFormat(project: VerboloProject): void {
  upgradeSectionData<OldData>(
    project,
    ({ ttsData }) =>
      ttsData?.params && {
        ttsData: {
          textHash: ttsData.textHash ?? '',
          config: { provider: 'microsoft', params: ttsData.params },
        },
      },
  )
}
