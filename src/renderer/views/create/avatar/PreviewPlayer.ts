/*
 * Runs a preview through loading, playing and its end or failure, and reports each state through
 * onChange. Each start makes an Owner that collects the timer, the listeners and the store
 * subscription, and end disposes them together. The store's previewPlayingId is shared by the
 * players: whoever starts writes its id there, and the others see it and stop.
 */
import { withoutQuery } from '../../../ai/avatars/service/downloadFile'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { Owner } from '../../../foundation/tasks/Owner'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'

export type PreviewPlaybackState = 'idle' | 'loading' | 'playing' | 'error'

/** A spinner that goes sooner only flickers. */
const minimumLoadTimeMs = 300

/** Plays an actor's preview in a video element, until it ends or the preview of another actor or a voice begins. */
export class PreviewPlayer {
  private readonly video: HTMLVideoElement
  private readonly id: string
  private readonly source: string
  private readonly onChange: (state: PreviewPlaybackState) => void
  /** All that listens or waits for the preview that is loading or playing. */
  private attempt: Owner | undefined

  constructor(
    video: HTMLVideoElement,
    id: string,
    source: string,
    onChange: (state: PreviewPlaybackState) => void,
  ) {
    this.video = video
    this.id = id
    this.source = source
    this.onChange = onChange
  }

  /**
   * Also cancels a preview that is still loading. After an error there is no attempt left, so the
   * next call tries again.
   */
  toggle(): void {
    if (this.attempt) this.end('idle')
    else this.start()
  }

  dispose(): void {
    if (this.attempt) this.end('idle')
  }

  private start(): void {
    const { video } = this
    const attempt = new Owner()
    this.attempt = attempt
    const startTime = Date.now()
    let timer: ReturnType<typeof setTimeout> | undefined
    attempt.add(() => clearTimeout(timer))
    // Waits out what is left of the 300 ms, in place of any earlier wait. If the video is ready
    // after 120 ms it waits 180 more; after 500 ms the delay is negative and the timer fires as
    // soon as it can.
    const waitForMinimumLoadingTime = (then: () => void) => {
      clearTimeout(timer)
      timer = setTimeout(then, startTime + minimumLoadTimeMs - Date.now())
    }
    // An attempt that has ended may still fail late, as when play() is rejected because the source
    // was removed; that must not disturb the present one.
    const fail = (step: 'load' | 'play', error: unknown) => {
      if (this.attempt !== attempt) return
      console.error(`Unexpected error while attempting to ${step} preview:`, withoutQuery(this.source), error)
      waitForMinimumLoadingTime(() => this.end('error'))
    }
    const play = () =>
      video.play().then(
        () => this.attempt === attempt && this.onChange('playing'),
        error => fail('play', error),
      )

    // One abort takes off all the listeners of this attempt.
    const listening = new AbortController()
    attempt.add(() => listening.abort())
    const on = (event: keyof HTMLMediaElementEventMap, listener: () => void) =>
      video.addEventListener(event, listener, { signal: listening.signal, once: true })
    on('canplaythrough', () => waitForMinimumLoadingTime(play))
    on('error', () => fail('load', video.error?.message))
    on('stalled', () => fail('load', 'It has stalled.'))
    on('ended', () => this.end('idle'))

    sendLocalCommand('updatePreviewPlayingId', this.id)
    attempt.add(
      useUiOptionsStore.subscribe(({ previewPlayingId }) => {
        // Null only says that a preview has ended, so it stops nobody.
        if (previewPlayingId !== null && previewPlayingId !== this.id) this.end('idle')
      }),
    )
    this.onChange('loading')
    // Set last, when the listeners are in place to hear its events.
    video.src = this.source
  }

  private end(state: 'idle' | 'error'): void {
    // Comes first, so that the events caused by unloading the video find no listener.
    this.attempt?.dispose()
    this.attempt = undefined
    // Without a source it drops what it has loaded, and shows its poster again.
    this.video.removeAttribute('src')
    this.video.load()
    this.onChange(state)
    // Clears the id only while it is this player's own. If 'b' has started and so stopped 'a', the
    // store already holds 'b', which must stay.
    if (useUiOptionsStore.getState().previewPlayingId === this.id)
      sendLocalCommand('updatePreviewPlayingId', null)
  }
}
