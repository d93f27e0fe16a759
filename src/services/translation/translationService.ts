import { builtInTranslatorBase, type TranslateAnswer, translatePath } from '../../protocols/translation'
import { readJson } from '../frame/bodies'
import { Refusal } from '../frame/Refusal'
import type { Call, Service } from '../frame/Service'
import { tellingModelFailures } from '../languageModel/ModelFailure'
import { readNamedModel } from '../languageModel/namedModel'
import { getMember } from '../languageModel/outsideJson'
import { languageNames, translateTexts } from './translateTexts'

/** Translates with the language model that the person has named. */
export const translationService: Service = routes => {
  routes.post(
    builtInTranslatorBase + translatePath,
    tellingModelFailures(async call => {
      const { texts, languages } = await readOrder(call)
      const model = await readNamedModel()
      // When one language has failed, the model need not go on with the others.
      const ending = new AbortController()
      const signal = AbortSignal.any([call.req.raw.signal, ending.signal])
      const translated = await Promise.all(
        languages.map(language => translateTexts(model, texts, language, signal)),
      ).finally(() => ending.abort())
      const answer: TranslateAnswer = texts.map((_, index) => ({
        translations: languages.map((to, place) => ({ to, text: translated[place][index] })),
      }))
      return call.json(answer)
    }),
  )
}

async function readOrder(call: Call) {
  const body = await readJson(call)
  const texts = Array.isArray(body) ? body.map(element => getMember(element, 'text')) : []
  if (texts.length === 0 || !texts.every(text => typeof text === 'string')) {
    throw new Refusal(400, 'A list of texts is expected.')
  }
  const languages = [...new Set(call.req.queries('to'))]
  if (languages.length === 0 || !languages.every(language => languageNames.has(language))) {
    throw new Refusal(400, `The languages are ${[...languageNames.keys()].join(', ')}.`)
  }
  return { texts, languages }
}
