import { Settings } from '../../settings/Settings'
import { getLocalSystemId } from '../analytics'
import { makeRequestAsync } from '../http'

/** Empty where the flag has none for this user. */
interface FlagVariant {
  value?: string
  payload?: Record<string, unknown>
}

/** Posts `{ apiKey, deviceId }` and is answered with the variants by flag. Without an address there are none. */
export class FeatureFlagClient {
  private readonly apiKey: string
  private variants = new Map<string, FlagVariant>()

  constructor(apiKey: string) {
    this.apiKey = apiKey
  }

  /** When it fails, the variants stay as they were. */
  async fetch(): Promise<void> {
    const url = Settings.deployment.featureFlagUrl
    if (!url) return
    // Flags are asked for also by who shares nothing, but without a name.
    const body = { apiKey: this.apiKey, deviceId: Settings.shareAnalytics ? getLocalSystemId() : undefined }
    const answer = await makeRequestAsync<Record<string, FlagVariant>>({
      url,
      method: 'POST',
      json: true,
      body,
    })
    if (!answer) throw new Error('The answer holds no flags')
    this.variants = new Map(Object.entries(answer))
  }

  variant(flagKey: string): FlagVariant {
    return this.variants.get(flagKey) ?? {}
  }
}
