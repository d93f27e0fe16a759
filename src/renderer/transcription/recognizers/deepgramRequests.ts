import { type ListenOptions, listenPath } from '../../../protocols/listen'
import { app_info_default } from '../../foundation/appInfo'
import { getVerboloAccessToken } from '../../foundation/cloud/serviceTokens'
import { Settings } from '../../foundation/settings/Settings'
import { isEnglishLanguageCode } from '../../resources/languages'

export const retrieveAccessToken = async () => (await getVerboloAccessToken('deepgram')).accessToken

const latinAmericanSpanish = ['es-AR', 'es-CL', 'es-CO', 'es-MX', 'es-PE']
const knownDialects = ['en-GB', 'en-AU', 'pt-BR']

function getServiceLanguage(code: string): string {
  if (latinAmericanSpanish.includes(code)) return 'es-419'
  return knownDialects.includes(code) ? code : code.split('-')[0]
}

export function getBaseOptions(languageCode: string): ListenOptions {
  const model = isEnglishLanguageCode(languageCode)
    ? Settings.deepgramModelName
    : Settings.deepgramNonEnglishModelName
  console.info(`model: ${model}`)
  return {
    punctuate: true,
    language: getServiceLanguage(languageCode),
    model,
    filler_words: true,
    tag: [`Environment_verbolo-${app_info_default.channel}`],
    // Nobody's voice is to train a model.
    mip_opt_out: true,
  }
}

export function getListenAddress(options: ListenOptions): URL {
  const address = new URL(listenPath, Settings.deployment.deepgramUrl)
  for (const [name, values] of Object.entries(options)) {
    for (const value of [values].flat()) address.searchParams.append(name, String(value))
  }
  return address
}
