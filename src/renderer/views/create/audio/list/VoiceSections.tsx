/*
 * Lays out the filtered voices in titled groups within one scrolling area: clones, custom voices,
 * premium voices and default voices. Before that, it decides whether to show a spinner, a message
 * that nothing was found or one that voices are unavailable. A context object gives the groups the
 * same language, selection and tooltip handling. Refs to the scrolling area and to the current
 * tooltip let it follow the selected entry, restore the focus and hide the tooltip on scrolling.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { ttsVoiceItemDimensions } from '../../../../foundation/screen/interfaceConstants'
import { Settings } from '../../../../foundation/settings/Settings'
import sharedStyles from '../../../../resources/sharedStyles.module.css'
import { strings } from '../../../../resources/strings'
import { Spinner } from '../../../../stylekit/Spinner'
import { isAvailable, type VoiceCatalog } from '../../../../voice/catalog/useVoiceCatalog'
import type { TtsVoiceSummary } from '../../../../voice/lists/TtsVoiceSummary'
import type { TtsProviderConfig } from '../../../../voice/strategies/TtsProviderStrategy'
import { CloneEntries } from '../../clones/CloneEntries'
import type { CloneFlow } from '../../clones/useCloneFlow'
import { FlyoutErrorState } from '../../parts/FlyoutErrorState'
import { NothingFoundPicture } from '../../parts/flyoutGlyphs'
import { ProviderListWarning, RedirectLink } from '../../parts/ProviderListWarning'
import { SpinnerPanel } from '../../parts/panelParts'
import { StickyHeading } from '../../parts/StickyHeading'
import type { VoiceSelection } from '../useVoiceSelection'
import type { VoiceFilters } from './useVoiceFilters'
import styles from './VoiceSections.module.css'
import { type VoiceListContext, VoicesList } from './VoicesList'

interface VoiceSectionsProps {
  catalog: VoiceCatalog
  filters: VoiceFilters
  selection: VoiceSelection
  clones: CloneFlow
  /** What the preview of a custom voice plays. */
  getCustomConfig: (voice: TtsVoiceSummary) => TtsProviderConfig
}

const texts = strings.generateAudio

/** The scrolling list of all voices that the filters leave, group by group. */
export function VoiceSections({ catalog, filters, selection, clones, getCustomConfig }: VoiceSectionsProps) {
  // Null as long as the spinner or one of the messages is shown in place of the list, hence the
  // optional access wherever it is used.
  const area = useRef<HTMLDivElement>(null)
  // A ref and not state, since a tooltip that opens must not render the whole list again.
  const hideTooltip = useRef<() => void>(undefined)
  const { microsoft, elevenlabs, custom } = filters.voices
  // Searches the DOM at the time of the call, so that the effects see the entries as just
  // rendered. It relies on aria-pressed, which VoiceItem sets on its selecting button. The
  // scrolling effect uses "nearest", which doesn't move an entry that is already in full view. The
  // focus effect falls back to the area itself when no entry is selected, and leaves the focus
  // alone if some element already has it.
  const findSelected = () => area.current?.querySelector<HTMLElement>('[aria-pressed="true"]')

  // biome-ignore lint/correctness/useExhaustiveDependencies: these move the selected entry.
  useEffect(
    () => void findSelected()?.scrollIntoView({ block: 'nearest' }),
    [selection.selectedVoiceData, filters.voices],
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the list comes back.
  useEffect(() => {
    // The editor took the focus with it, and keys would go to the script behind the flyout.
    if (document.activeElement === document.body)
      (findSelected() ?? area.current)?.focus({ preventScroll: true })
  }, [])

  // The early returns have to stay below the hooks, because React needs the same hooks in the same
  // order on every render.
  if (catalog.loading) {
    return (
      <SpinnerPanel>
        <Spinner themeName="dusk" />
      </SpinnerPanel>
    )
  }
  // An error counts only for a provider that is available; one that isn't offered can't make the
  // list fail.
  const hasFailed = [catalog.microsoft, catalog.elevenlabs].some(
    provider => provider.error && isAvailable(provider),
  )
  // Without any voice, the filters are not to blame.
  const isUnavailable = hasFailed && catalog.allVoices.length === 0
  // Tells an empty filter result from a failure. If one provider fails while the other brings 20
  // voices and the filters leave none of them, nothing was found. If one fails and the catalog is
  // empty, the voices are unavailable. If one fails and some voices remain, the list is shown and
  // the error appears within that provider's group.
  if (!isUnavailable && microsoft.length + elevenlabs.length + custom.length === 0) {
    const { noVoicesFoundHeading, noVoicesFoundSubheading } = texts.filtering.errors
    return (
      <FlyoutErrorState
        glyph={<NothingFoundPicture />}
        heading={noVoicesFoundHeading}
        subheadings={[noVoicesFoundSubheading]}
      />
    )
  }
  if (isUnavailable)
    return (
      <FlyoutErrorState
        heading={texts.errors.voicesUnavailableHeading}
        subheadings={[texts.errors.voicesUnavailableSubheading]}
      />
    )

  // Spread into each VoicesList, so that a group adds just its voices and whatever is special to
  // it.
  const list: VoiceListContext = {
    language: filters.values.language,
    selection,
    // Keeps the hide function of the tooltip shown last; a later one replaces it.
    onTooltipShow: hide => {
      hideTooltip.current = hide
    },
    // Measured when called, not when rendered, so that the bounds are still right after the flyout
    // has moved or changed its size.
    getContainerBounds: () => area.current?.getBoundingClientRect(),
  }
  // The tabIndex of -1 lets the effect above focus the area from code without making it a tab
  // stop. ElevenLabs voices are split by kind between the clone group and the premium group, so no
  // voice shows up in both. The custom group passes its own getConfig, because those voices are
  // previewed with their saved options.
  return (
    <div
      ref={area}
      className={`${styles.area} ${sharedStyles.lightScrollbarStyles}`}
      tabIndex={-1}
      onScroll={() => hideTooltip.current?.()}
    >
      {clones.isEnabled && (
        <Group title={texts.voiceCloning.clonedVoicesSectionTitle}>
          <VoicesList {...list} voices={elevenlabs.filter(({ kind }) => kind === 'clone')}>
            <CloneEntries clones={clones} provider={catalog.elevenlabs} isFiltering={filters.isFiltering} />
          </VoicesList>
        </Group>
      )}
      <Group title={texts.customVoicesSectionTitle}>
        <VoicesList {...list} voices={custom} getConfig={getCustomConfig}>
          {custom.length === 0 && <EmptyVoiceItem>{texts.noCustomVoicesMessage}</EmptyVoiceItem>}
        </VoicesList>
      </Group>
      {isAvailable(catalog.elevenlabs) && (
        <Group title={texts.premiumVoicesSectionTitle}>
          {/* Of another service's voices than this computer's. */}
          {!Settings.deployment.isBuiltIn && <ElevenLabsRetirementWarning />}
          <VoicesList
            {...list}
            voices={elevenlabs.filter(({ kind }) => kind !== 'clone')}
            error={catalog.elevenlabs.error}
          />
        </Group>
      )}
      {isAvailable(catalog.microsoft) && (
        <Group title={texts.defaultVoicesSectionTitle}>
          <VoicesList {...list} voices={microsoft} error={catalog.microsoft.error} />
        </Group>
      )}
    </div>
  )
}

/**
 * The section is labelled with the title as written, while the heading shows it in capitals.
 */
const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title}>
    <StickyHeading>{title.toUpperCase()}</StickyHeading>
    <div className={styles.group}>{children}</div>
  </section>
)

/** The dashed outline of an entry that isn't there. */
export function EmptyVoiceItem({ children }: { children: ReactNode }) {
  // As high as a real voice entry, so that it fills a cell of the grid in the same way.
  return (
    <div className={styles.emptyItem} style={{ height: ttsVoiceItemDimensions.heightPx }}>
      {children}
    </div>
  )
}

function ElevenLabsRetirementWarning() {
  // The sentence comes in three pieces so that its middle can be a link.
  const { start, link, end } = texts.warnings.elevenLabsRetirement
  return (
    <ProviderListWarning
      subHeader={
        <>
          {start}
          <br />
          <RedirectLink target="elevenlabs_voice_retirement">{link}</RedirectLink>
          {end}
        </>
      }
    />
  )
}
