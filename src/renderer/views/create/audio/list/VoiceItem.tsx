/*
 * Shows one voice as an entry with a preview button, a large button that selects it and a small
 * one that edits it, all inside a tooltip with its description and languages. Selection is owned
 * by the parent: the entry reports the voice through callbacks and displays the isSelected it is
 * given. The tooltip wrapper is exported as well, and the voice options editor uses it for its
 * labels.
 */
import { PortalTooltip, type PortalTooltipProps } from '../../../../chrome/controls/PortalTooltip'
import { ttsVoiceItemDimensions } from '../../../../foundation/screen/interfaceConstants'
import { strings } from '../../../../resources/strings'
import { ButtonElement } from '../../../../stylekit/ButtonElement'
import { Edit16x16Glyph } from '../../../../stylekit/glyphs'
import {
  describeLanguages,
  getPreviewText,
  getVoiceDisplayData,
  isFeaturedVoice,
} from '../../../../voice/catalog/voiceDisplayData'
import type { TtsVoiceSummary } from '../../../../voice/lists/TtsVoiceSummary'
import { getStylesForVoice } from '../../../../voice/strategies/microsoftStrategy'
import type { TtsProviderConfig } from '../../../../voice/strategies/TtsProviderStrategy'
import { PreviewAudioButton } from '../PreviewAudioButton'
import styles from './VoiceItem.module.css'

export interface VoiceItemProps {
  voice: TtsVoiceSummary
  /** What its preview plays. */
  ttsParameters: TtsProviderConfig
  /** The base language whose voices are listed. */
  language: string
  /**
   * Also ends up in the aria-pressed attribute of the selecting button, by which VoiceSections
   * finds the selected entry to scroll to it or focus it. Renaming or moving that attribute breaks
   * both.
   */
  isSelected: boolean
  onSelectCallback: (voice: TtsVoiceSummary) => void
  onEditCallback: (voice: TtsVoiceSummary) => void
  /**
   * Passed through to the tooltip. VoiceSections uses it to get hold of the function that hides
   * the tooltip when the list scrolls.
   */
  onTooltipShow: PortalTooltipProps['onShow']
  getContainerBounds: PortalTooltipProps['getContainerBounds']
}

const texts = strings.generateAudio.voiceItem
/**
 * Longer than a passing pointer needs, so that moving across the list doesn't open a tooltip on
 * each entry.
 */
const longHoverDelayMs = 500

/** An entry of the voice list: hear it, choose it, edit it. */
export function VoiceItem(props: VoiceItemProps) {
  const { voice, language, isSelected } = props
  const { previewId, name, description, ariaLabel, ariaDescription } = getVoiceDisplayData(voice, language)
  // False for voices of other providers, which makes the label below disappear. For a Microsoft
  // voice, the text is made from the number of its styles.
  const stylesLabel = voice.provider === 'microsoft' && texts.stylesLabel(getStylesForVoice(voice.id).length)
  // The three buttons are siblings within a plain div, since HTML doesn't allow a button inside
  // another. A click on preview or edit therefore doesn't select the voice as well.
  return (
    <VoiceTooltip
      text={voice.metadata.description}
      subtext={describeLanguages(voice)}
      delayMs={longHoverDelayMs}
      onShow={props.onTooltipShow}
      getContainerBounds={props.getContainerBounds}
    >
      <div
        className={styles.item}
        style={{ height: ttsVoiceItemDimensions.heightPx }}
        data-selected={isSelected}
      >
        <PreviewAudioButton
          size="small"
          ttsParameters={props.ttsParameters}
          previewId={previewId}
          selectedVoiceName={name}
          textToPreview={getPreviewText(language)}
        />
        <button
          type="button"
          className={styles.information}
          aria-pressed={isSelected}
          aria-label={ariaLabel}
          aria-description={ariaDescription}
          onClick={() => props.onSelectCallback(voice)}
        >
          <span className={styles.header}>
            <span className={styles.name}>{name}</span>
            {isFeaturedVoice(voice, language) && <span className={styles.featured}>{texts.featuredTag}</span>}
            {stylesLabel && <span className={styles.details}>{stylesLabel}</span>}
          </span>
          <span className={styles.details}>{description}</span>
        </button>
        <ButtonElement
          className={styles.edit}
          aria-label={texts.accessibility.editButton(voice.metadata.displayName)}
          onClick={() => props.onEditCallback(voice)}
        >
          <Edit16x16Glyph fill="white" />
        </ButtonElement>
      </div>
    </VoiceTooltip>
  )
}

/**
 * The content is left out because it is built from the two texts; the remaining tooltip props,
 * children included, are passed on untouched.
 */
interface VoiceTooltipProps extends Omit<PortalTooltipProps, 'content'> {
  text?: string
  subtext?: string
}

export function VoiceTooltip({ text, subtext, ...tooltip }: VoiceTooltipProps) {
  // With both texts undefined, the content is undefined too. Given a subtext without a text, it
  // consists of the subtext alone.
  const content = (text ?? subtext) && (
    <div className={styles.tooltip}>
      {text && <div>{text}</div>}
      {subtext && <div className={styles.subtext}>{subtext}</div>}
    </div>
  )
  return <PortalTooltip {...tooltip} content={content} />
}
