/*
 * Renders one actor as a card with two separate buttons, one to choose the actor and one to start
 * or stop the preview. A PreviewPlayer, made in an effect, drives the video element directly and
 * reports its state back, and that state picks the glyph, the labels and the error message. The
 * tooltip around the card names the actor and, once the voices are loaded, the voice.
 */
import { memo, type Ref, useEffect, useId, useRef, useState } from 'react'
import type { AvatarActor } from '../../../../protocols/avatars'
import type { PortalTooltipProps } from '../../../chrome/controls/PortalTooltip'
import { RainbowSpinner } from '../../../chrome/progress/RainbowSpinner'
import { strings } from '../../../resources/strings'
import { getProviderVoice } from '../../../voice/lists/providerVoiceCache'
import type { TtsProvider } from '../../../voice/strategies/TtsProviderStrategy'
import { ActorTooltip } from '../parts/ActorTooltip'
import { SmallPlayGlyph, SmallStopGlyph } from '../parts/previewGlyphs'
import styles from './ActorPreview.module.css'
import { type PreviewPlaybackState, PreviewPlayer } from './PreviewPlayer'

const texts = strings.create

interface ActorPreviewProps {
  actor: AvatarActor
  isSelectedActor: boolean
  /** Receives the card while it is the selected one. */
  selectedActorRef: Ref<HTMLDivElement>
  handleClick: (actor: AvatarActor) => void
  /**
   * Also makes the memoized card render again when the voices arrive, which is when the voice is
   * first looked up.
   */
  voicesReady: boolean
  onTooltipShow: PortalTooltipProps['onShow']
  getContainerBounds: PortalTooltipProps['getContainerBounds']
}

/** An actor's card: the headshot, which a short video replaces on request, and the name. */
export const ActorPreview = memo(function ActorPreview(props: ActorPreviewProps) {
  const { actor, isSelectedActor } = props
  const { id, name, previewVideoPath } = actor
  const video = useRef<HTMLVideoElement>(null)
  // Filled by the effect after mounting, so the click handler allows for null.
  const player = useRef<PreviewPlayer>(null)
  const [state, setState] = useState<PreviewPlaybackState>('idle')
  const errorId = useId()
  // A change of id or path disposes the old player before the next one is made, so two players
  // never drive the same element. The video is rendered in every state, so its ref is set by the
  // time the effect runs.
  useEffect(() => {
    const created = new PreviewPlayer(video.current!, id, previewVideoPath, setState)
    player.current = created
    return () => created.dispose()
  }, [id, previewVideoPath])

  // The play button is a sibling of the choose button, not its child, so a click on it does not
  // select the actor as well.
  return (
    <ActorTooltip
      actorName={texts.getDIdTooltipActorName(name, actor.attributes.version)}
      voiceName={props.voicesReady ? describeVoice(actor) : ''}
      onShow={props.onTooltipShow}
      getContainerBounds={props.getContainerBounds}
    >
      <div ref={isSelectedActor ? props.selectedActorRef : undefined} className={styles.card}>
        <button
          type="button"
          className={styles.choose}
          aria-label={name}
          aria-pressed={isSelectedActor}
          aria-describedby={state === 'error' ? errorId : undefined}
          onClick={() => props.handleClick(actor)}
        >
          {/* biome-ignore lint/a11y/useMediaCaption: the service has none. */}
          <video
            ref={video}
            poster={actor.headshotImagePath}
            crossOrigin="anonymous"
            preload="auto"
            disablePictureInPicture={true}
          />
          <span className={styles.name}>{name}</span>
        </button>
        {state === 'error' && (
          <div id={errorId} className={styles.error} role="alert">
            {texts.generateAvatarPreviewLoadError}
          </div>
        )}
        <button
          type="button"
          className={styles.play}
          aria-label={
            state === 'playing' ? texts.stopPreviewButtonAriaLabel : texts.startPreviewButtonAriaLabel
          }
          onClick={() => player.current?.toggle()}
        >
          {state === 'loading' ? (
            <RainbowSpinner size={18} />
          ) : state === 'playing' ? (
            <SmallStopGlyph />
          ) : (
            <SmallPlayGlyph />
          )}
        </button>
      </div>
    </ActorTooltip>
  )
})

/**
 * An actor without a voice passes undefined to the lookup. A lookup that fails gives an empty
 * name, not an error.
 */
const describeVoice = ({ voice }: AvatarActor) =>
  getProviderVoice(voice?.voiceProvider as TtsProvider, voice?.voiceId)
    .map(({ metadata }) => texts.getDIdTooltipVoiceName(metadata.displayName))
    .unwrapOr('')
