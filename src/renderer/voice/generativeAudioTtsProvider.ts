import { getVoicesMetadata } from './lists/getVoicesMetadata'
import { suggestVoiceForLanguage } from './lists/suggestVoiceForLanguage'
import { generateSpeech } from './speech/generateSpeech'

/** What the generative-audio service does for the page, as one thing to pass to whoever makes speech. */
export const generativeAudioTtsProvider = {
  generateSpeech,
  getTTSVoicesMetadata: getVoicesMetadata,
  suggestVoiceForLanguage,
}
