import { getAnalyticsKey } from '../../foundation/cloud/analytics'
import { FeatureFlagClient } from '../../foundation/cloud/reporting/FeatureFlagClient'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import {
  defaultBannerPollingInterval,
  fastBannerPollingInterval,
  outageBannerFeatureFlag,
} from '../../foundation/constants'
import type { MessagingBanner } from '../../stores/useUiOptionsStore'

/** Asks now and then whether the maker has something to tell everybody, such as an outage, and shows it. */
export class BannerWorker {
  private client: FeatureFlagClient | null = null
  /** As JSON. It is sent only once, so that it stays closed when the user has closed it. */
  private lastBanner: string | null = null
  private intervalId: ReturnType<typeof setInterval> | null = null

  /** Only the first call counts. */
  async start(): Promise<void> {
    if (this.client) return
    this.client = new FeatureFlagClient(getAnalyticsKey())
    console.info('Checking for alerts...')
    await this.checkForBanners()
    this.intervalId = setInterval(() => this.checkForBanners(), defaultBannerPollingInterval)
  }

  private async checkForBanners(): Promise<void> {
    if (!this.client) return
    try {
      await this.client.fetch()
      const { value, payload } = this.client.variant(outageBannerFeatureFlag)
      // A banner without data would have no close button.
      const data = { ...payload } as MessagingBanner['data']
      const banner = value === 'on' ? { data, isVisible: true } : null
      const text = banner && JSON.stringify(banner)
      if (text === this.lastBanner) return
      this.lastBanner = text
      this.updatePollingInterval(banner ? fastBannerPollingInterval : defaultBannerPollingInterval)
      sendLocalCommand('updateMessagingBanner', banner ?? { isVisible: false })
    } catch (error) {
      console.error('Failed to process feature flag', error)
    }
  }

  private updatePollingInterval(period: number): void {
    if (this.intervalId === null) return
    clearInterval(this.intervalId)
    this.intervalId = setInterval(() => this.checkForBanners(), period)
  }
}
