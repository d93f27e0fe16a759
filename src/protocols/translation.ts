// The translation gateway: POST with one "to" in the query for each language. It fails with a `GatewayFailure`.

/**
 * The code of the failure with which the gateway on this computer answers before its client gives up. It goes on
 * translating, and wants to be asked again at once.
 */
export const stillTranslating = 'still_translating'

export const builtInTranslatorBase = '/acs'
export const translatePath = '/translate'
export const translatorApiVersion = '3.0'

/** Stands between the sentences of captions. A translation has each of these marks in the same place. */
export const sentenceMark = '|||'

export type TranslateBody = { text: string }[]

/** One element for each text. */
export type TranslateAnswer = { translations: { to: string; text: string }[] }[]
