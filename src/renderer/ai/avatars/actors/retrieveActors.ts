import type { AvatarActor } from '../../../../protocols/avatars'
import { useSigninStore } from '../../../foundation/cloud/signIn/useSigninStore'
import { Settings } from '../../../foundation/settings/Settings'
import type { AvatarServiceError } from '../AvatarServiceError'
import { getActors } from '../service/avatarRequests'
import { supportedAvatarProviders } from '../supportedAvatarProviders'
import { avatarProviderConfig, providerOrder } from './avatarProviderConfig'

export type ActorRetrievalStatus = 'loading' | 'success' | 'unavailable' | 'banned'

/** By provider; one may be missing. */
export type ProviderStatuses = ReadonlyMap<string, string>

export interface ProviderActors {
  readonly provider: string
  readonly actors: readonly AvatarActor[]
}

export interface AvatarActorsState {
  readonly actorRetrievalStatus: ActorRetrievalStatus
  readonly availableProviders: ReadonlySet<string>
  readonly actors: readonly ProviderActors[]
  readonly providerStatuses: ProviderStatuses
}

export const loadingActors: AvatarActorsState = {
  actorRetrievalStatus: 'loading',
  availableProviders: new Set(),
  actors: [],
  providerStatuses: new Map(),
}

/** The actors that can be chosen now, or why there are none. Never fails. */
export async function retrieveActors(providers: readonly string[]): Promise<AvatarActorsState> {
  if (!useSigninStore.getState().isOnline) return { ...loadingActors, actorRetrievalStatus: 'unavailable' }
  const catalog = await getActors(providers)
  const listed = catalog.isOk() ? catalog.value.providerStatuses : []
  const providerStatuses = new Map(listed.map(({ provider, status }) => [provider, status]))
  for (const [provider, status] of Object.entries(Settings.debugAvatarProviderStatusOverrides)) {
    if (status) providerStatuses.set(provider, status)
  }
  const fail = (actorRetrievalStatus: ActorRetrievalStatus) => ({
    ...loadingActors,
    actorRetrievalStatus,
    providerStatuses,
  })
  if (catalog.isErr()) return fail(serviceStatusFromError(catalog.error))

  const available = getAvailableProviders(providerStatuses)
  if (available.length === 0)
    return fail([...providerStatuses.values()].includes('Banned') ? 'banned' : 'unavailable')
  return {
    actorRetrievalStatus: 'success',
    availableProviders: new Set(available),
    actors: getActorsByProvider(catalog.value.actors, available),
    providerStatuses,
  }
}

const serviceStatusFromError = (error: AvatarServiceError) => (error === 'banned' ? 'banned' : 'unavailable')

const getAvailableProviders = (statuses: ProviderStatuses) =>
  supportedAvatarProviders.filter(provider => statuses.get(provider) === 'Available')

const getActorsByProvider = (
  actors: readonly AvatarActor[],
  available: readonly string[],
): ProviderActors[] =>
  providerOrder
    .filter(provider => available.includes(provider))
    .map(provider => ({ provider, actors: avatarProviderConfig[provider].processActors(actors) }))
    .filter(group => group.actors.length > 0)
