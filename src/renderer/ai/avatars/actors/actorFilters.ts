import type { AvatarActor } from '../../../../protocols/avatars'
import { getProviderVoice } from '../../../voice/lists/providerVoiceCache'
import type { StoredVoiceConfig } from '../../../voice/strategies/TtsProviderStrategy'
import type { ProviderActors } from './retrieveActors'

export interface ActorFilters {
  /** "All", "female" or "male". */
  readonly gender: string
}

const applyActorFilters = (actors: readonly AvatarActor[], searchText: string, { gender }: ActorFilters) =>
  actors.filter(
    ({ name, attributes }) =>
      (gender === 'All' || gender === attributes.gender) &&
      name.toLowerCase().includes(searchText.toLowerCase()),
  )

/** A group may come out empty. */
export const filterActorsByProvider = (
  groups: readonly ProviderActors[],
  searchText: string,
  filters: ActorFilters,
) =>
  groups.map(({ provider, actors }) => ({ provider, actors: applyActorFilters(actors, searchText, filters) }))

export const flattenActors = (groups: readonly ProviderActors[]) => groups.flatMap(group => group.actors)

/** Offers the actors who fit the voice, as far as the cache knows it. */
export function getDefaultActorFiltersForVoice(config?: StoredVoiceConfig | null): ActorFilters {
  const voiceId = config?.params?.voiceId
  const gender = voiceId && getProviderVoice(config.provider, voiceId).unwrapOr(null)?.metadata.gender
  return { gender: !gender || gender === 'neutral' ? 'All' : gender }
}
