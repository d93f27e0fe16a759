// Which aligner serves which language. Both processes ask here.
import { type AlignerModelName, alignerModelLanguages } from '../../../protocols/alignerModels'
import { getBaseLanguageCode, isEnglishLanguageCode, isSpeechLanguageCode } from '../../resources/languages'
import { channelFeatures } from './featureSwitches'

const codesAlwaysAlignedLocally = ['en-US', 'en-GB', 'en-AU']
const cloudUnalignedLanguages = ['it', 'it-IT']
const modelNames = Object.keys(alignerModelLanguages) as AlignerModelName[]

export function getAlignerModelForLanguageCode(code: string): AlignerModelName | null {
  if (!isSpeechLanguageCode(code)) return null
  if (!channelFeatures.enableLocalNonEnglishAlignment && !codesAlwaysAlignedLocally.includes(code))
    return null
  return modelNames.find(name => alignerModelLanguages[name] === getBaseLanguageCode(code)) ?? null
}

export function requireAlignerModel(code: string): AlignerModelName {
  const model = getAlignerModelForLanguageCode(code)
  if (!model) throw new Error(`No aligner model found for language code: ${code}`)
  return model
}

export const willLocalAlignerRunForLanguage = (code: string) => getAlignerModelForLanguageCode(code) !== null

const isSupportedCloudAlignmentLanguage = (code: string) =>
  isSpeechLanguageCode(code) && !cloudUnalignedLanguages.includes(code)

const isCloudAlignmentEnabledForLanguage = (code: string) =>
  isEnglishLanguageCode(code)
    ? channelFeatures.enableCaptionServiceEnglishAlignment
    : channelFeatures.enableCaptionServiceNonEnglishAlignment

/** Where both could run, this one does. */
export const willCloudAlignerRunForLanguage = (code: string) =>
  isSupportedCloudAlignmentLanguage(code) && isCloudAlignmentEnabledForLanguage(code)

export const willAlignerRunForLanguage = (code: string) =>
  willCloudAlignerRunForLanguage(code) || willLocalAlignerRunForLanguage(code)

export const needsLocalAlignerModel = (code: string) =>
  willLocalAlignerRunForLanguage(code) && !willCloudAlignerRunForLanguage(code)
