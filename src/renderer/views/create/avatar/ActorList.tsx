/*
 * Lays out the actor cards in one section per provider, in the fixed provider order, whatever the
 * order of the groups. Three refs carry what needs no rendering: the scroll container, the
 * selected card and the function that hides the current tooltip. The cards report to them through
 * stable callbacks, so these don't defeat the memoization of the cards.
 */
import { useCallback, useLayoutEffect, useRef } from 'react'
import type { AvatarActor } from '../../../../protocols/avatars'
import { avatarProviderConfig, providerOrder } from '../../../ai/avatars/actors/avatarProviderConfig'
import type { ProviderActors, ProviderStatuses } from '../../../ai/avatars/actors/retrieveActors'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { strings } from '../../../resources/strings'
import { AvatarProviderDeprecatedWarning, ProviderListWarning } from '../parts/ProviderListWarning'
import { StickyHeading } from '../parts/StickyHeading'
import { ActorPreview } from './ActorPreview'
import styles from './GenerateAvatarPanel.module.css'

const texts = strings.generateAvatar.avatarListSections

interface ActorListProps {
  groups: readonly ProviderActors[]
  providerStatuses: ProviderStatuses
  availableProviders: ReadonlySet<string>
  /**
   * Compared with the cards by reference, so it must be an object out of the groups and not a copy
   * with the same id.
   */
  selectedActor: AvatarActor | undefined
  voicesReady: boolean
  onChoose: (actor: AvatarActor) => void
}

/** The cards under their providers' headings. It keeps the selected one in view. */
export function ActorList({ groups, selectedActor, ...props }: ActorListProps) {
  const list = useRef<HTMLDivElement>(null)
  // Only the selected card attaches to it. While a filter hides that card it is null, and the
  // scrolling below does nothing.
  const selectedCard = useRef<HTMLDivElement>(null)
  const hideTooltip = useRef<() => void>(null)
  const getContainerBounds = useCallback(() => list.current?.getBoundingClientRect(), [])
  // Keeps the latest tooltip's hide function, for the scroll handler to call.
  const onTooltipShow = useCallback((hide: () => void) => {
    hideTooltip.current = hide
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: these two say where the card is.
  useLayoutEffect(
    () => void selectedCard.current?.scrollIntoView({ block: 'nearest', behavior: 'instant' }),
    [selectedActor, groups],
  )

  const renderAvatarProviderSection = (provider: string) => {
    const { label, showDeprecatedWarning } = avatarProviderConfig[provider]
    const actors = groups.find(group => group.provider === provider)?.actors ?? []
    const isAvailable = props.availableProviders.has(provider)
    // An available provider whose actors are all filtered out disappears with its heading. An
    // unavailable one keeps its section even with no actors, because the warning goes there,
    // unless its status is 'Deprecated'.
    if (props.providerStatuses.get(provider) === 'Deprecated' || (isAvailable && actors.length === 0))
      return null
    return (
      <section key={provider}>
        <StickyHeading>
          {texts.heading(label)}
          {showDeprecatedWarning && <AvatarProviderDeprecatedWarning />}
        </StickyHeading>
        <div className={isAvailable ? styles.cards : styles.warning}>
          {!isAvailable && (
            <ProviderListWarning
              header={texts.unavailable.heading(label)}
              subHeader={texts.unavailable.subHeading(label)}
            />
          )}
          {actors.map(actor => (
            <ActorPreview
              key={actor.id}
              actor={actor}
              isSelectedActor={actor === selectedActor}
              selectedActorRef={selectedCard}
              handleClick={props.onChoose}
              voicesReady={props.voicesReady}
              onTooltipShow={onTooltipShow}
              getContainerBounds={getContainerBounds}
            />
          ))}
        </div>
      </section>
    )
  }

  // Scrolling moves the cards away from an open tooltip, so each scroll event hides it.
  return (
    <div
      ref={list}
      className={`${styles.list} ${sharedStyles.lightScrollbarStyles}`}
      onScroll={() => hideTooltip.current?.()}
    >
      {providerOrder.map(renderAvatarProviderSection)}
    </div>
  )
}
