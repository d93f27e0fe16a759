import type { AvatarActor } from '../../../../protocols/avatars'
import { strings } from '../../../resources/strings'
import { isDidActor } from '../supportedAvatarProviders'

interface AvatarProvider {
  /** Ascending. */
  readonly order: number
  readonly label: string
  /** Warns that these avatars will be retired. */
  readonly showDeprecatedWarning: boolean
  /** Picks its own from the service's whole list, in the order in which they are shown. */
  processActors(actors: readonly AvatarActor[]): AvatarActor[]
}

type AvatarProviders = Readonly<Record<string, AvatarProvider>>

const rankOf = (actor: AvatarActor) => (actor.attributes.version === 'v4' ? 0 : 1)

export const avatarProviderConfig: AvatarProviders = {
  did: {
    order: 0,
    label: strings.generateAvatar.avatarListSections.defaultAvatarsLabel,
    showDeprecatedWarning: false,
    processActors: actors =>
      actors
        .filter(isDidActor)
        .sort((one, other) => rankOf(one) - rankOf(other) || one.name.localeCompare(other.name)),
  },
}

const getOrderedAvatarProviders = (providers: AvatarProviders) =>
  Object.keys(providers).sort((one, other) => providers[one].order - providers[other].order)

export const providerOrder: readonly string[] = getOrderedAvatarProviders(avatarProviderConfig)
