// What a scene remembers of its last avatar. One that has had none takes after its neighbours.
import type { AvatarActor } from '../../../../protocols/avatars'
import type { SectionAvatarData } from '../../../model/transcript/sections/ScriptSection'
import { supportedAvatarProviders } from '../supportedAvatarProviders'
import type { ProviderStatuses } from './retrieveActors'

/** Of the scene, the one before it and the one after it. */
type StoredAvatars = readonly (SectionAvatarData | undefined)[]

/** None where that actor is no longer offered, even if a neighbour's is. */
export function getSelectedActorFromMetadata(actors: readonly AvatarActor[], stored: StoredAvatars) {
  const id = stored.map(data => data?.selectedAvatar?.id).find(Boolean)
  return actors.find(actor => actor.id === id) ?? null
}

export const getSelectedProviderOptionsFromMetadata = (stored: StoredAvatars) =>
  stored.find(data => data?.options)?.options ?? null

export const isSectionAvatarProviderUnsupported = (
  provider: string | undefined,
  statuses: ProviderStatuses,
) => !!provider && (statuses.get(provider) === 'Deprecated' || !supportedAvatarProviders.includes(provider))
