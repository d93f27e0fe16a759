import type { Seconds } from '../../../engine/times'
import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import { getProviderVoice } from '../lists/providerVoiceCache'
import { createStrategyFromProviderConfig } from '../strategies/strategySelection'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'

export type TtsAction = 'generate' | 'regenerate' | 'preview'

export function getVoiceTypeForConfig({ provider, params }: TtsProviderConfig) {
  const voice = getProviderVoice(provider, params.voiceId).unwrapOr(null)
  return voice?.kind === 'clone' ? 'cloned voice' : 'stock voice'
}

export function logMediaGeneration(
  action: TtsAction,
  status: 'completed' | 'failed' | 'canceled',
  wordCount: number,
  charCount: number,
  totalDuration: Seconds,
  config: TtsProviderConfig,
): void {
  try {
    const strategy = createStrategyFromProviderConfig(config)
    const { language, voiceId } = strategy.parseConfig(config)
    verbolo_analytics_default.ttsMediaGenerationCompleted({
      provider: strategy.analyticsProviderName,
      type: getVoiceTypeForConfig(config),
      format: ['audio'],
      words: wordCount,
      chars: charCount,
      'duration seconds': Math.ceil(totalDuration),
      language,
      action,
      persona: voiceId,
      status,
    })
  } catch (error) {
    // A project may name a voice that this version can't read. The generation has failed for that already.
    console.warn('Cannot report the generation', error)
  }
}
