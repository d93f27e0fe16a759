import type { InstallAnswer } from '../chrome/downloads/installWithDialog'
import { offerModel } from '../chrome/downloads/offerModel'
import { Settings } from '../foundation/settings/Settings'
import { getBaseLanguageCode } from '../resources/languages'
import { strings } from '../resources/strings'
import { hideProgress } from '../stores/progressRequests'
import { getLanguageSummaries } from './catalog/filterVoices'
import { ensureProviderVoicesAreCached, useProviderVoiceSummaryStore } from './lists/providerVoiceCache'
import type { TtsAction } from './sentences/logMediaGeneration'
import type { StoredVoiceConfig } from './strategies/TtsProviderStrategy'

type Configs = readonly StoredVoiceConfig[]

/** A double click asks once. */
let openOffer: Promise<InstallAnswer> | undefined
/** Whoever chose that isn't asked after each correction again. */
let hasChosenStandIn = false

/**
 * Has the model fetched that one of these voices lacks. "cancel" is for what they were to say; after "continue" another
 * voice may stand in, but never for a preview. Call it before the progress of speaking is shown.
 */
export async function offerMissingVoices(configs: Configs, action: TtsAction): Promise<InstallAnswer> {
  if (Settings.headlessMode || (action === 'regenerate' && hasChosenStandIn)) return 'continue'
  if (!(await lackModel(configs))) return 'continue'
  openOffer ??= offerVoices(action !== 'preview').finally(() => {
    openOffer = undefined
  })
  return openOffer
}

async function offerVoices(canStandIn: boolean): Promise<InstallAnswer> {
  // It would lie over the dialog.
  await hideProgress()
  const { cancelVoicesButton, standInButton } = strings.modelDownloads
  const answer = await offerModel(
    'naturalVoices',
    cancelVoicesButton,
    canStandIn ? standInButton : undefined,
    reloadVoices,
  )
  if (answer === 'continue') hasChosenStandIn = canStandIn
  return answer
}

/** With the model, their descriptions change. Emptied lists would take the pressed preview button away. */
async function reloadVoices(): Promise<void> {
  const { providers } = useProviderVoiceSummaryStore.getState()
  await Promise.all([...providers.keys()].map(provider => ensureProviderVoicesAreCached(provider, true)))
}

/** Whether one of these voices can't speak yet, so that another one stands in for it. */
export async function lackModel(configs: Configs): Promise<boolean> {
  if (!Settings.deployment.isBuiltIn) return false
  for (const config of configs) {
    // Asked again, since a command may have fetched it meanwhile.
    if ((await isMissing(config, false)) && (await isMissing(config, true))) return true
  }
  return false
}

async function isMissing({ provider, params }: StoredVoiceConfig, refresh: boolean): Promise<boolean> {
  const voices = await ensureProviderVoicesAreCached(provider, refresh)
  const voice = voices.unwrapOr([]).find(({ id }) => id === params?.voiceId)
  // In a language that it doesn't speak, another voice takes its place for good.
  const language = getBaseLanguageCode(params?.language ?? '')
  return !!voice?.lacksModel && !!language && getLanguageSummaries(voice, language).length > 0
}
