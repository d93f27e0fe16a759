import { err, ok, type Result } from 'neverthrow'
import { isModelFault } from '../../../protocols/languageModel'
import {
  stillTranslating,
  type TranslateAnswer,
  type TranslateBody,
  translatePath,
  translatorApiVersion,
} from '../../../protocols/translation'
import { raceWithCancellationToken } from '../../foundation/tasks/cancellation'
import { retryLoop } from '../../foundation/tasks/retryLoop'
import { strings } from '../../resources/strings'
import type { CustomAzureTokenCredential } from '../languageModel/CustomAzureTokenCredential'
import { GatewayError, postToGateway } from '../languageModel/postToGateway'
import { ACSTranslationCharacterLimit, splitIntoPieces } from './splitIntoPieces'
import {
  type TranslationRequest,
  type Translations,
  translationCancelled,
  translationProviderError,
  translationRequestTimeout,
} from './TranslationRequest'

const retryCount = 2
const firstRetryDelayInMilliseconds = 500
/** Where there is no status, the connection has broken: services that have died are there again in a moment. */
const passingStatuses: readonly unknown[] = [undefined, 408, 429, 500, 503, 504]

/** The client of the translation gateway: one request for each text, or for each piece of a long one. */
export class AzureTranslation {
  private readonly baseUrl: string
  private readonly productName: string
  private readonly requestsAtOnce: number

  constructor(baseUrl: string, productName: string, requestsAtOnce: number) {
    this.baseUrl = baseUrl
    this.productName = productName
    this.requestsAtOnce = requestsAtOnce
  }

  /** `getCredential` is asked for every request: a long project takes longer than a token lasts. */
  async translateText(
    request: TranslationRequest,
    getCredential: () => Promise<CustomAzureTokenCredential>,
    signal: AbortSignal,
  ): Promise<Result<Translations, string>> {
    const budget = ACSTranslationCharacterLimit / request.targetLanguages.length
    const texts = request.text.map(text =>
      splitIntoPieces(text, budget).map(text => ({ text, translations: [] as string[] })),
    )
    const waiting = texts.flat().values()
    // Its reason is the first failure, which ends the other requests.
    const failed = new AbortController()
    const ending = AbortSignal.any([signal, failed.signal])
    const takeTurns = async () => {
      for (const piece of waiting) {
        let answer: Result<string[], string>
        do answer = await this.translatePiece(piece.text, request, await getCredential(), ending)
        while (answer.isErr() && answer.error === stillTranslating)
        if (answer.isErr()) return failed.abort(answer.error)
        piece.translations = answer.value
      }
    }
    await Promise.all(Array.from({ length: this.requestsAtOnce }, takeTurns))
    if (signal.aborted) return err(translationCancelled)
    if (failed.signal.aborted) return err(failed.signal.reason)

    const join = (place: number) =>
      texts.map(pieces => pieces.map(piece => piece.translations[place]).join(' '))
    const languages = texts.length > 0 ? request.targetLanguages : []
    return ok(new Map(languages.map((language, place) => [language, join(place)])))
  }

  /** One translation for each target language, in their order. */
  private async translatePiece(
    text: string,
    { targetLanguages, timeout }: TranslationRequest,
    credential: CustomAzureTokenCredential,
    ending: AbortSignal,
  ): Promise<Result<string[], string>> {
    const timedOut = AbortSignal.timeout(timeout)
    const signal = AbortSignal.any([ending, timedOut])
    const { baseUrl, productName } = this
    const send = () =>
      postToGateway<TranslateAnswer>(
        { baseUrl, productName, credential, apiVersion: translatorApiVersion },
        {
          path: translatePath,
          query: targetLanguages.map(language => ['to', language]),
          body: [{ text }] satisfies TranslateBody,
          signal,
        },
      )
    try {
      const attempts = retryLoop(send, mayPass, firstRetryDelayInMilliseconds, retryCount, true)
      return readTranslations(await raceWithCancellationToken(attempts, () => {}, signal), targetLanguages)
    } catch (error) {
      if (ending.aborted) return err(translationCancelled)
      if (timedOut.aborted) return err(translationRequestTimeout)
      if (isStillTranslating(error)) return err(stillTranslating)
      console.error('Error fetching ACS translation:', error)
      return err(
        error instanceof GatewayError && isModelFault(error.code) ? error.code : translationProviderError,
      )
    }
  }
}

const isStillTranslating = (error: unknown) =>
  error instanceof GatewayError && error.code === stillTranslating

const mayPass = (error: unknown) =>
  error instanceof GatewayError && passingStatuses.includes(error.status) && !isStillTranslating(error)

/** A text too few or too many would shift all later paragraphs into the wrong scenes. */
function readTranslations(answer: TranslateAnswer, languages: readonly string[]): Result<string[], string> {
  const given = answer
    .flatMap(({ translations }) => translations)
    .filter(({ text }) => typeof text === 'string')
  const found = languages.map(language => given.filter(({ to }) => to === language))
  return found.every(entries => entries.length === 1)
    ? ok(found.map(([{ text }]) => text))
    : err(strings.translation.errors.incompleteProviderResponseError)
}
