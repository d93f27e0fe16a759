import { avatarService } from './avatars/avatarService'
import type { Service } from './frame/Service'
import { generativeAudioService } from './generativeAudio/generativeAudioService'
import { helpService } from './help/helpService'
import { languageModelService } from './languageModel/languageModelService'
import { modelsService } from './models/modelsService'
import { profileService } from './profile/profileService'
import { recognitionService } from './recognition/recognitionService'
import { signInService } from './signIn/signInService'
import { tokenService } from './tokens/tokenService'
import { translationService } from './translation/translationService'

/**
 * What a cloud would answer, on the user's own computer. A service is a folder here and a line below; `Service` says
 * what it is given. All share one origin, which `createBuiltInDeployment` hands to the clients.
 *
 * The window waits for the first answer, so a service imports what is large only when it needs it.
 */
export const services: readonly Service[] = [
  signInService,
  tokenService,
  profileService,
  helpService,
  languageModelService,
  translationService,
  recognitionService,
  modelsService,
  generativeAudioService,
  avatarService,
]
