import type { MouseEvent } from 'react'
import { RainbowSpinner } from '../../../chrome/progress/RainbowSpinner'
import { strings } from '../../../resources/strings'
import { ButtonElement } from '../../../stylekit/ButtonElement'
import { usePreviewAudioPlayer } from '../../../voice/previews/usePreviewAudioPlayer'
import type { TtsProviderConfig } from '../../../voice/strategies/TtsProviderStrategy'
import { MainButton, MainButtonText } from '../parts/panelParts'
import { SmallPlayGlyph, SmallStopGlyph } from '../parts/previewGlyphs'
import styles from './PreviewAudioButton.module.css'

interface PreviewAudioButtonProps {
  /** Without it the button is disabled. */
  ttsParameters?: TtsProviderConfig
  /** Of this button among all that are shown. */
  previewId: string
  textToPreview: string
  /** For screen readers. */
  selectedVoiceName?: string
  size?: 'large' | 'small'
  /** On every press, before the preview starts or stops. */
  onActivation?: () => void
}

const { previewAudioButton: label, voiceItem } = strings.generateAudio
const glyphs = {
  idle: <SmallPlayGlyph />,
  loading: <RainbowSpinner size={24} />,
  playing: <SmallStopGlyph />,
}

/** Lets a voice speak a short text. */
export function PreviewAudioButton(props: PreviewAudioButtonProps) {
  const { ttsParameters, previewId, textToPreview, selectedVoiceName, size = 'large', onActivation } = props
  const { previewState, togglePreviewPlayPause } = usePreviewAudioPlayer(
    ttsParameters,
    previewId,
    textToPreview,
  )
  const describe =
    voiceItem.accessibility[previewState === 'playing' ? 'stopPreviewButton' : 'startPreviewButton']
  const button = {
    disabled: !ttsParameters,
    'aria-label': selectedVoiceName ? describe(selectedVoiceName) : label,
    'aria-busy': previewState === 'loading',
    onClick(event: MouseEvent) {
      event.stopPropagation()
      onActivation?.()
      togglePreviewPlayPause()
    },
  }
  const glyph = (
    <span className={styles.glyph} data-state={previewState}>
      {glyphs[previewState]}
    </span>
  )
  return size === 'small' ? (
    <ButtonElement {...button} buttonType="dark" className={styles.small}>
      {glyph}
    </ButtonElement>
  ) : (
    <MainButton {...button}>
      {glyph}
      <MainButtonText>{label}</MainButtonText>
    </MainButton>
  )
}
