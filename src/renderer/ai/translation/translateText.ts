import { err, type Result } from 'neverthrow'
import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { verbolo_analytics_default as analytics } from '../../foundation/cloud/verboloAnalytics'
import { defaultOpenAIParams } from '../../foundation/settings/defaultOpenAIParams'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { CustomAzureTokenCredential } from '../languageModel/CustomAzureTokenCredential'
import { AzureTranslation } from './AzureTranslation'
import {
  type TranslationRequest,
  type Translations,
  translationHandlerError,
  translationProviderError,
} from './TranslationRequest'

const { errors } = strings.translation

/** All texts in all languages, or an error of `TranslationRequest.ts`. Never throws. */
export async function translateText(
  request: TranslationRequest,
  signal: AbortSignal,
): Promise<Result<Translations, string>> {
  try {
    const result = await AzureTranslationProvider.translateText(request, signal)
    if (result.isErr()) {
      console.error('Unable to translate:', result.error)
      return result
    }
    const fault = findFault(request, result.value)
    if (fault) return err(fault)
    reportTranslation(request)
    return result
  } catch (error) {
    console.error('Unable to translate:', error)
    return err(translationHandlerError)
  }
}

/** The gateway, in the name of the signed-in user. */
const AzureTranslationProvider = {
  async translateText(
    request: TranslationRequest,
    signal: AbortSignal,
  ): Promise<Result<Translations, string>> {
    if (Settings.errorSimulation.failTranslation) return err(translationProviderError)
    const { azureTranslatorBaseUrl, deployment } = Settings
    // A model on the person's own computer answers one after the other, while the time-outs of all are running.
    const requestsAtOnce = deployment.isBuiltIn ? 1 : 3
    const client = new AzureTranslation(
      azureTranslatorBaseUrl,
      defaultOpenAIParams.productName,
      requestsAtOnce,
    )
    return client.translateText(
      request,
      async () => new CustomAzureTokenCredential(await auth_service_default.getAccessToken()),
      signal,
    )
  },
}

function findFault({ text, targetLanguages }: TranslationRequest, translations: Translations) {
  if (text.some(Boolean) && ![...translations.values()].flat().some(Boolean)) {
    console.error('Translation provider returned empty response')
    return errors.emptyProviderResponseError
  }
  if (translations.size !== targetLanguages.length) {
    console.error(
      'Translation provider returned incomplete response. There is a mismatch between the number of input strings and the number of translated strings',
    )
    return errors.incompleteProviderResponseError
  }
  return undefined
}

function reportTranslation({ text, targetLanguages }: TranslationRequest): void {
  analytics.translationCompleted({
    provider: 'azure translate',
    action: 'generate',
    languages: targetLanguages,
    words: text.reduce((sum, text) => sum + text.split(' ').length, 0),
    chars: text.reduce((sum, text) => sum + text.length, 0),
  })
}
