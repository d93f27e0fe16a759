import { err, ok, type Result } from 'neverthrow'
import { getBaseLanguageCode } from '../../resources/languages'
import { createStrategyForProvider } from '../strategies/strategySelection'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import type { TtsError } from '../TtsError'
import { ensureProviderVoicesAreCached, getProviderVoice } from './providerVoiceCache'
import type { TtsVoiceSummary } from './TtsVoiceSummary'

/** Who is to speak a scene once it is translated: its own voice if that can, else a similar one. */
export async function suggestVoiceForLanguage(
  targetLanguage: string,
  config: TtsProviderConfig,
): Promise<Result<TtsVoiceSummary, string>> {
  const { provider } = config
  const { voiceId } = createStrategyForProvider(provider).parseConfig(config)
  const fail = (what: string, { type, message }: TtsError) =>
    err(`Error retrieving ${provider} ${what} of type ${type}: ${message}`)

  const voices = await ensureProviderVoicesAreCached(provider)
  if (voices.isErr()) return fail(voiceId ? 'TTS voice cache' : 'voices list', voices.error)
  if (!voiceId) return getSimilarVoiceForTargetLanguage(voices.value, targetLanguage)

  const current = getProviderVoice(provider, voiceId)
  // An old project's voice is no longer listed, and its scene must be spoken all the same.
  if (current.isErr()) return getSimilarVoiceForTargetLanguage(voices.value, targetLanguage)
  const speaksIt = current.value.metadata.languageSummaries.some(
    ({ language }) => language === targetLanguage,
  )
  return speaksIt
    ? ok(current.value)
    : getSimilarVoiceForTargetLanguage(voices.value, targetLanguage, current.value)
}

/** The same gender counts for more than being featured. */
export function getSimilarVoiceForTargetLanguage(
  voices: readonly TtsVoiceSummary[],
  targetLanguage: string,
  current?: TtsVoiceSummary,
): Result<TtsVoiceSummary, string> {
  const candidates = voices.filter(({ metadata }) =>
    metadata.languageSummaries.some(
      ({ language }) => language === targetLanguage || getBaseLanguageCode(language) === targetLanguage,
    ),
  )
  if (candidates.length === 0) return err(`No voices available for target language ${targetLanguage}`)
  const ofSameGender = candidates.filter(({ metadata }) => metadata.gender === current?.metadata.gender)
  const closest = ofSameGender.length ? ofSameGender : candidates
  return ok(closest.find(({ metadata }) => metadata.featuredLanguages.has(targetLanguage)) ?? closest[0])
}
