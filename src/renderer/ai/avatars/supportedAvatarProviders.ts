/*
 * Decides which avatar providers are supported and what options an actor starts with.
 */
import {
  type AvatarActor,
  type AvatarProviderStatus,
  defaultAvatarOutputResolution,
  supportedAvatarProviders,
} from '../../../protocols/avatars'
import type { AvatarProviderOptions } from '../../model/transcript/sections/ScriptSection'

export { supportedAvatarProviders }

export const isDidActor = (actor: AvatarActor) => actor.provider === 'did'

export const isActiveProviderStatus = ({ provider }: AvatarProviderStatus) =>
  supportedAvatarProviders.includes(provider)

/**
 * Throws for a provider other than 'did', even if supportedAvatarProviders should list it, so test
 * a doubtful actor with isDidActor first.
 */
export function createDefaultAvatarProviderOptions(actor: AvatarActor): AvatarProviderOptions {
  if (!isDidActor(actor)) throw new Error(`Unsupported avatar provider: ${actor.provider}`)
  return { provider: actor.provider, outputResolution: defaultAvatarOutputResolution }
}
