/*
 * Renders one group of voices as a grid of entries, or an error message in their place. The parent
 * supplies the voices already filtered; here they are ordered, given the config that their preview
 * plays and compared with the current selection. Selecting and editing go straight to the
 * selection object.
 */
import type { ReactNode } from 'react'
import { ttsVoiceItemDimensions } from '../../../../foundation/screen/interfaceConstants'
import { strings } from '../../../../resources/strings'
import { getEntryId, isFeaturedVoice } from '../../../../voice/catalog/voiceDisplayData'
import type { TtsVoiceSummary } from '../../../../voice/lists/TtsVoiceSummary'
import { buildConfigWithOptions } from '../../../../voice/strategies/strategySelection'
import type { TtsProviderConfig } from '../../../../voice/strategies/TtsProviderStrategy'
import type { TtsError } from '../../../../voice/TtsError'
import { FlyoutErrorState } from '../../parts/FlyoutErrorState'
import type { VoiceSelection } from '../useVoiceSelection'
import { VoiceItem, type VoiceItemProps } from './VoiceItem'
import styles from './VoiceSections.module.css'

/** What all groups of the list have in common. */
export interface VoiceListContext
  extends Pick<VoiceItemProps, 'language' | 'onTooltipShow' | 'getContainerBounds'> {
  selection: VoiceSelection
}

interface VoicesListProps extends VoiceListContext {
  voices: readonly TtsVoiceSummary[]
  /**
   * Replaces the whole group when set, the voices and the further entries alike.
   */
  error?: TtsError
  /** What a voice's preview plays, where that is not its default options. */
  getConfig?: (voice: TtsVoiceSummary) => TtsProviderConfig
  /** Further entries, behind the voices. */
  children?: ReactNode
}

/**
 * Columns shrink with the flyout but don't grow beyond the width of an entry. The minimum of 0
 * keeps a long name from forcing its column wider.
 */
const gridTemplateColumns = `repeat(2, minmax(0, ${ttsVoiceItemDimensions.widthPx}px))`

/** One group of voices in two columns, the featured ones first. */
export function VoicesList({ voices, error, getConfig, selection, children, ...item }: VoicesListProps) {
  if (error) {
    const { voicesUnavailableHeading, voicesUnavailableSubheading } = strings.generateAudio.errors
    return (
      <FlyoutErrorState
        className={styles.unavailable}
        heading={voicesUnavailableHeading}
        subheadings={[voicesUnavailableSubheading]}
      />
    )
  }
  // Sorting is stable, so voices of equal rank keep their order: with B and D featured, A, B, C, D
  // becomes B, D, A, C. The sort works on a copy, as the array belongs to the parent.
  const rank = (voice: TtsVoiceSummary) => (isFeaturedVoice(voice, item.language) ? 0 : 1)
  // Entries are compared by id and not by object, so the selection still matches after the catalog
  // has created new voice objects. Without a selection this is undefined and no entry matches. The
  // same id serves as the React key and must be unique within the group.
  const selectedId = selection.selectedVoiceData && getEntryId(selection.selectedVoiceData)
  return (
    <div className={styles.grid} style={{ gridTemplateColumns }}>
      {voices
        .toSorted((a, b) => rank(a) - rank(b))
        .map(voice => (
          <VoiceItem
            key={getEntryId(voice)}
            {...item}
            voice={voice}
            ttsParameters={getConfig?.(voice) ?? buildConfigWithOptions(voice, item.language)}
            isSelected={getEntryId(voice) === selectedId}
            onSelectCallback={selection.selectVoice}
            onEditCallback={selection.startEditingVoice}
          />
        ))}
      {children}
    </div>
  )
}
