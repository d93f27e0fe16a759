/*
 * Lets the user find an actor, pick a resolution and start the making of an avatar video for the
 * scene. Actors pass from useAvatarActors through the search and filters to the list, while the
 * actor to use is worked out apart from them and then looked up among the visible ones. Until the
 * user picks something, actor and resolution are derived on each render from stored scene data, so
 * only real choices are kept in state. Generating goes through generateAvatarHandler, which
 * decides whether the flyout closes. Notices replace the panel when the service refuses, and
 * overlays cover it when the scene's avatar is retired or out of date.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { type AvatarActor, defaultAvatarOutputResolution } from '../../../../protocols/avatars'
import {
  filterActorsByProvider,
  flattenActors,
  getDefaultActorFiltersForVoice,
} from '../../../ai/avatars/actors/actorFilters'
import { providerOrder } from '../../../ai/avatars/actors/avatarProviderConfig'
import {
  getSelectedActorFromMetadata,
  getSelectedProviderOptionsFromMetadata,
  isSectionAvatarProviderUnsupported,
} from '../../../ai/avatars/actors/storedAvatar'
import type { AvatarAction } from '../../../ai/avatars/generation/logMediaGenerationEvent'
import { PortalTargetContext } from '../../../chrome/controls/PortalTooltip'
import { useProjectEditor } from '../../../editor/useProjectStore'
import { strings } from '../../../resources/strings'
import { Spinner } from '../../../stylekit/Spinner'
import { useProviderVoices } from '../../../voice/catalog/useProviderVoices'
import type { StoredVoiceConfig, TtsProviderConfig } from '../../../voice/strategies/TtsProviderStrategy'
import type { FlyoutPanelProps } from '../flyoutState'
import { GenerateAvatarGlyph } from '../parts/flyoutGlyphs'
import {
  CtaMainButtonText,
  LeftAlignFlyoutHeaderTitle,
  MainButton,
  PanelHeader,
  SpinnerPanel,
} from '../parts/panelParts'
import { ActorFilterControls } from './ActorFilterControls'
import { ActorList } from './ActorList'
import {
  AvatarsBanned,
  AvatarsUnavailable,
  NoAvatarsFound,
  RegenerateOverlay,
  RetiredAvatarOverlay,
} from './avatarNotices'
import styles from './GenerateAvatarPanel.module.css'
import { GenerateAvatarSettingsDropdown, isSettingsDropdownDisabled } from './GenerateAvatarSettingsDropdown'
import { generateAvatarHandler } from './generateAvatarHandler'
import { useAvatarActors } from './useAvatarActors'

interface GenerateAvatarPanelProps extends FlyoutPanelProps {
  /** The voice that the audio tab has handed over, to speak the scene first. */
  ttsRequestValues: TtsProviderConfig | null
}

/** The flyout's third tab: who is to present the scene. */
export function GenerateAvatarPanel(props: GenerateAvatarPanelProps) {
  const { ttsRequestValues, setBackgroundType } = props
  const { section } = props.section
  const editor = useProjectEditor()
  // State and not a ref, because the tooltips need a render with the element once it exists.
  const [panel, setPanel] = useState<HTMLElement | null>(null)
  const { actorRetrievalStatus: status, actors: groups, ...providers } = useAvatarActors(providerOrder)
  // Used only to learn when both lists have finished loading, which lets the cards name their
  // voices.
  const voiceLists = [useProviderVoices('elevenlabs'), useProviderVoices('microsoft')]

  // Computed once, when the panel mounts. A voice handed over goes before the one stored with the
  // scene, and later changes of either leave the user's filters alone.
  const [initialFilters] = useState(() =>
    getDefaultActorFiltersForVoice(
      ttsRequestValues ?? (section?.ttsData?.config as StoredVoiceConfig | undefined),
    ),
  )
  const [filters, setFilters] = useState(initialFilters)
  const [searchText, setSearchText] = useState('')
  const filteredGroups = useMemo(
    () => filterActorsByProvider(groups, searchText, filters),
    [groups, searchText, filters],
  )
  const visibleActors = flattenActors(filteredGroups)

  // Until the user chooses, what the scene or a neighbour had last.
  const [chosenActor, setChosenActor] = useState<AvatarActor>()
  const [chosenResolution, setChosenResolution] = useState<string>()
  // This scene comes first, then the previous and the next one. The overlays below rely on index 0
  // being this scene.
  const stored = [props.section, props.previousSection, props.nextSection].map(
    scene => scene?.section?.avatarData,
  )
  const storedActor = getSelectedActorFromMetadata(flattenActors(groups), stored)
  const storedOptions = getSelectedProviderOptionsFromMetadata(stored)
  // The user's choice wins, then the stored actor, then the first one that fits the initial
  // filters. The search text is left out, so typing does not move this fallback from one actor to
  // another.
  const wanted =
    chosenActor ?? storedActor ?? flattenActors(filterActorsByProvider(groups, '', initialFilters))[0]
  // A wanted actor that the search or filter hides is not selected, and the generate button is
  // disabled. The choice itself is kept: pick 'ada', type text that hides her, and actor is
  // undefined; clear the text and she is selected again.
  const actor = visibleActors.find(({ id }) => id === wanted?.id)
  // A stored resolution counts only if its options belong to 'did'. With no choice made and
  // options from another provider, the default applies.
  const outputResolution =
    chosenResolution ??
    (storedOptions?.provider === 'did' ? storedOptions.outputResolution : undefined) ??
    defaultAvatarOutputResolution
  // Picking an actor whose dropdown is disabled also resets the resolution, since the user could
  // not change back one picked earlier for another actor.
  const chooseActor = useCallback((chosen: AvatarActor) => {
    setChosenActor(chosen)
    if (isSettingsDropdownDisabled(chosen)) setChosenResolution(defaultAvatarOutputResolution)
  }, [])

  // Nothing sets it back, so an overlay that the user has dismissed stays away for as long as the
  // panel is mounted.
  const [wantsNewActor, setWantsNewActor] = useState(false)
  const selectNew = () => setWantsNewActor(true)
  // The actor is a parameter because the two callers differ: the button passes the visible
  // selection, the overlay the stored actor. Without an actor or a section nothing happens.
  const generate = (action: AvatarAction, actor: AvatarActor | null | undefined) => {
    if (!actor || !section) return
    const choice = { actor, outputResolution, action, ttsProviderConfig: ttsRequestValues }
    void generateAvatarHandler(editor, section, choice, props.closeFlyout)
  }

  const isRefused = status === 'unavailable' || status === 'banned'
  // Stands before the early return, since hooks must run in the same order on every render. Null
  // takes the 'empty' background back once the service no longer refuses.
  useEffect(() => setBackgroundType(isRefused ? 'empty' : null), [isRefused, setBackgroundType])
  if (isRefused) return status === 'banned' ? <AvatarsBanned /> : <AvatarsUnavailable />

  // A retired provider is checked first, so regenerating is not offered for it. The offer to
  // regenerate also needs this scene's flag, a stored actor that is still found, and no voice
  // handed over.
  const overlay =
    wantsNewActor || visibleActors.length === 0 ? null : isSectionAvatarProviderUnsupported(
        stored[0]?.options?.provider,
        providers.providerStatuses,
      ) ? (
      <RetiredAvatarOverlay onSelectNew={selectNew} />
    ) : (
      !ttsRequestValues &&
      stored[0]?.shouldRegenerate &&
      storedActor && (
        // Also one whom the filter for the voice hides.
        <RegenerateOverlay onSelectNew={selectNew} onRegenerate={() => generate('regenerate', storedActor)} />
      )
    )
  // A scene without text to display can't be generated, whatever actor is selected.
  const hasText = !!section && editor.project.transcriptModel.sectionsModel.hasDisplayText(section)

  // The overlay is a sibling of the inert content, so its buttons work while everything beneath
  // can be neither clicked nor focused.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps its controls' keys from the editor.
    <div ref={setPanel} className={styles.panel} onKeyDown={event => event.stopPropagation()}>
      <div className={styles.content} inert={!!overlay}>
        <PanelHeader>
          <LeftAlignFlyoutHeaderTitle>{strings.create.generateAvatarLabel}</LeftAlignFlyoutHeaderTitle>
          <ActorFilterControls
            initialFilters={initialFilters}
            onSearchChange={setSearchText}
            onFilterChange={setFilters}
          />
        </PanelHeader>
        {status === 'loading' ? (
          <SpinnerPanel>
            <Spinner themeName="dusk" />
          </SpinnerPanel>
        ) : (
          <>
            {visibleActors.length === 0 ? (
              <NoAvatarsFound />
            ) : (
              <PortalTargetContext value={panel}>
                <ActorList
                  {...providers}
                  groups={filteredGroups}
                  selectedActor={actor}
                  voicesReady={voiceLists.every(list => !list.loading)}
                  onChoose={chooseActor}
                />
              </PortalTargetContext>
            )}
            <div className={styles.footer}>
              <MainButton
                aria-label={strings.create.generateButtonAriaLabel}
                disabled={!actor || !hasText}
                onClick={() => generate('generate', actor)}
              >
                <GenerateAvatarGlyph />
                <CtaMainButtonText>{strings.generateAvatar.generateAvatarButton}</CtaMainButtonText>
              </MainButton>
              {actor && (
                <GenerateAvatarSettingsDropdown
                  isDisabled={isSettingsDropdownDisabled(actor)}
                  outputResolution={outputResolution}
                  handleSettingsChange={setChosenResolution}
                />
              )}
            </div>
          </>
        )}
      </div>
      {overlay}
    </div>
  )
}
