/*
 * Leads the user through naming, reading a script aloud, reviewing and submitting a voice clone,
 * as a state machine whose visible state is in a zustand store. The handlers are called by the
 * view's buttons and check the step, or what has been recorded, before they act. Microphone
 * capture, finished recording and playback are kept outside the store because they must be
 * released explicitly. Work that outlasts a wait checks `isOpen`, since the view may have closed
 * meanwhile. Results go to the host, which also deletes a failed clone when the user starts over.
 */
import { createStore } from 'zustand'
import type { VoiceCloneScript } from '../../../../protocols/generativeAudio'
import { useSigninStore } from '../../../foundation/cloud/signIn/useSigninStore'
import { verbolo_analytics_default as analytics } from '../../../foundation/cloud/verboloAnalytics'
import { secondInMilliseconds, statusCodes } from '../../../foundation/constants'
import { showInfoDialog } from '../../../foundation/dialogs/inWindowDialogs'
import { Settings } from '../../../foundation/settings/Settings'
import {
  abortCloneCapture,
  type CloneCapture,
  finishCloneCapture,
  startCloneCapture,
} from '../../../recording/cloneCapture'
import { strings } from '../../../resources/strings'
import { DEFAULT_TTS_CLONE_PROVIDER, type VoiceCloneRecord } from '../../../voice/clones/VoiceCloneService'
import { createClone, getCloneScript, getCloneStatus } from '../../../voice/clones/voiceClones'
import type { TtsError } from '../../../voice/TtsError'
import { type CloneCreationError, getInitialError } from './cloneCreationErrors'

export type CloneCreationStep =
  'setup' | 'instructions' | 'countdown' | 'recording' | 'review' | 'submitting' | 'error'

export interface CloneCreationState {
  step: CloneCreationStep
  error: CloneCreationError | null
  name: string
  deviceId: string | null
  scriptData: VoiceCloneScript | null
  scriptPageIndex: number
  countdownRemaining: number
  hasConsented: boolean
  isReviewPlaying: boolean
  /**
   * True while the script is fetched, a recording is finished or a failed clone is deleted.
   * Finishing and both kinds of restart return early while it is set.
   */
  isBusy: boolean
}

/** What the panel hears of a creation. */
export interface CloneCreationHost {
  /** The entry that was opened; null for a new clone. */
  readonly failedClone: VoiceCloneRecord | null
  onCancel(): void
  /** The panel closes the view. `onDone` still follows. */
  onCreateAccepted(clone: VoiceCloneRecord): void
  onDone(clone: VoiceCloneRecord | null): void
  onRefreshClones(): void
  /** False when the clone couldn't be deleted, which the user has been told. */
  onCleanupClone(clone: VoiceCloneRecord): Promise<boolean>
}

const COUNTDOWN_START = 3

/** The way from a name to a submitted recording. However it is left, `close` lets go of microphone and speaker. */
export class CloneCreation {
  readonly store
  private readonly host: CloneCreationHost
  /**
   * Goes from true to false once and never back, so another attempt after closing needs a new
   * instance.
   */
  private isOpen = true
  private countdown: ReturnType<typeof setTimeout> | undefined
  /**
   * Set only while a recording runs. Whoever takes it must clear the field and either finish or
   * abort the capture.
   */
  private capture: CloneCapture | null = null
  /**
   * The URL keeps the blob alive until it is revoked, so the two are stored and discarded
   * together.
   */
  private recording: { wav: Blob; url: string } | null = null
  private review: HTMLAudioElement | null = null

  constructor(host: CloneCreationHost) {
    this.host = host
    this.store = createStore<CloneCreationState>(() => ({
      step: host.failedClone ? 'error' : 'setup',
      error: getInitialError(host.failedClone),
      name: useSigninStore.getState().userProfileDisplayName ?? '',
      deviceId: Settings.inputDeviceId,
      scriptData: null,
      scriptPageIndex: 0,
      countdownRemaining: COUNTDOWN_START,
      hasConsented: false,
      isReviewPlaying: false,
      isBusy: false,
    }))
  }

  async fetchScriptAndStart(): Promise<void> {
    // On a second try the step remains 'error' with no error until the script arrives; the view
    // draws the setup for that combination.
    this.set({ isBusy: true, error: null })
    const script = await getCloneScript()
    this.set({ isBusy: false })
    if (script.isOk()) return this.set({ scriptData: script.value, scriptPageIndex: 0, step: 'instructions' })
    console.error('Failed to retrieve voice clone script', script.error)
    analytics.voiceCloneFailed({ stage: 'script fetch' })
    this.fail('script-fetch')
  }

  handleRecord(): void {
    // A second click would otherwise start a second countdown, and `close` could clear only the
    // later timer.
    if (this.state.step !== 'instructions') return
    analytics.voiceCloneAttempted({ action: 'recording started' })
    this.set({ step: 'countdown', scriptPageIndex: 0 })
    this.countDownFrom(COUNTDOWN_START)
  }

  handleNextPage(): void {
    const { scriptPageIndex, scriptData } = this.state
    // With three pages the index stops at 2.
    if (scriptData && scriptPageIndex < scriptData.script.length - 1)
      this.set({ scriptPageIndex: scriptPageIndex + 1 })
  }

  async handleFinishRecording(): Promise<void> {
    const { capture } = this
    if (this.state.isBusy || !capture) return
    analytics.voiceCloneAttempted({ action: 'recording completed' })
    // Taken out of the field before the wait: a second call finds nothing to finish, and closing
    // meanwhile doesn't abort a capture that is being finished.
    this.capture = null
    this.set({ isBusy: true })
    try {
      const wav = await finishCloneCapture(capture)
      // After closing, `discardRecording` has already run, and nothing would revoke a URL made
      // now.
      if (this.isOpen) this.recording = { wav, url: URL.createObjectURL(wav) }
      this.set({ hasConsented: false, step: 'review' })
    } catch (error) {
      console.error('Failed to finish voice clone recording', error)
      this.fail('recording-failed')
    }
    this.set({ isBusy: false })
  }

  handleReviewRecording(): void {
    if (this.review) this.stopReviewPlayback()
    else if (this.recording) this.startReviewPlayback(this.recording.url)
  }

  handleConsentChange(): void {
    const hasConsented = !this.state.hasConsented
    if (hasConsented) analytics.voiceCloneAttempted({ action: 'consent given' })
    this.set({ hasConsented })
  }

  async handleCreateVoiceClone(): Promise<void> {
    const { step, scriptData, hasConsented, name } = this.state
    // The step is changed before the first wait, so a double click submits once.
    if (step !== 'review' || !scriptData || !this.recording || !hasConsented) return
    this.stopReviewPlayback()
    this.set({ step: 'submitting' })
    // The reported duration spans both the submission and the wait for the clone: 41,600 ms become
    // 42 seconds.
    const begin = Date.now()
    const created = await createClone(this.recording.wav, scriptData.version, name)
    if (created.isErr()) return this.onNotSubmitted(created.error)
    const { createId } = created.value
    // The host closes the view here, which discards the recording. What follows therefore uses
    // only the id and local values.
    this.host.onCreateAccepted(buildCreatingClone(createId, name))

    const clone = await getCloneStatus(createId)
    if (clone.isErr()) return this.onNoStatus(clone.error)
    this.host.onDone(clone.value)
    // A clone with another final status, such as 'rejected', reaches the host but isn't counted as
    // created.
    if (clone.value.status !== 'ready') return
    analytics.voiceCloneAttempted({ status: 'completed' })
    analytics.voiceCloneCreated({
      provider: DEFAULT_TTS_CLONE_PROVIDER,
      'duration seconds': Math.round((Date.now() - begin) / secondInMilliseconds),
    })
  }

  handleRestart(): void {
    if (this.state.isBusy) return
    analytics.voiceCloneAttempted({ action: 'recording restarted' })
    this.recordAgain()
  }

  /** With the script that is loaded. */
  recordAgain(): void {
    // Also aborts a recording that is still running. The consent is reset later, when the next
    // recording is finished.
    this.discardRecording()
    this.set({ error: null, scriptPageIndex: 0, step: 'instructions' })
  }

  /** From the very beginning, and without the clone that failed. */
  async restartCreation(): Promise<void> {
    const { failedClone } = this.host
    if (this.state.isBusy) return
    this.set({ isBusy: true })
    // If the deletion fails, the error stays on screen and only `isBusy` is reset, so the button
    // can be pressed again.
    if (!failedClone || (await this.host.onCleanupClone(failedClone))) {
      this.discardRecording()
      // Dropping the script makes the next start fetch it anew, which a changed script version
      // requires.
      this.set({ hasConsented: false, scriptData: null, scriptPageIndex: 0, error: null, step: 'setup' })
    }
    this.set({ isBusy: false })
  }

  handleCancel(): void {
    analytics.voiceCloneAttempted({ action: 'canceled' })
    this.close()
    this.host.onCancel()
  }

  close(): void {
    // Comes first, so that a microphone still being opened is let go in `beginRecording`. Closing
    // twice, by Cancel and then by the view's removal, finds nothing left to release.
    this.isOpen = false
    clearTimeout(this.countdown)
    this.discardRecording()
  }

  set(change: Partial<CloneCreationState>): void {
    this.store.setState(change)
  }

  private get state(): CloneCreationState {
    return this.store.getState()
  }

  private fail(error: CloneCreationError): void {
    this.set({ error, step: 'error' })
  }

  private countDownFrom(count: number): void {
    this.set({ countdownRemaining: count })
    // Shows 3, 2 and 1 for a second each; the recording begins when the 1 is over, and 0 is never
    // stored.
    const next = () => (count > 1 ? this.countDownFrom(count - 1) : this.beginRecording())
    this.countdown = setTimeout(next, secondInMilliseconds)
  }

  private async beginRecording(): Promise<void> {
    const capture = await startCloneCapture(this.state.deviceId)
    // While the microphone opens, the capture isn't in its field yet and `close` can't reach it,
    // so it has to be aborted here.
    if (!this.isOpen) {
      if (capture.isOk()) await abortCloneCapture(capture.value)
    } else if (capture.isOk()) {
      this.capture = capture.value
      this.set({ step: 'recording' })
    } else {
      analytics.voiceCloneFailed({ stage: 'recording start' })
      this.fail('microphone')
    }
  }

  private onNotSubmitted(error: TtsError): void {
    console.error('Failed to create voice clone', error)
    reportFailure('recording submit')
    // Status 422 means that the user has too many clones, so the list is fetched again; 409 means
    // that the script has changed. Any other status counts as a failed submission.
    if (error.status === statusCodes.unprocessableEntity) {
      this.host.onRefreshClones()
      this.fail('clone-limit')
    } else this.fail(error.status === statusCodes.conflict ? 'script-mismatch' : 'submission-failed')
    this.host.onDone(null)
  }

  /** The view is closed by now. */
  private onNoStatus(error: TtsError): void {
    console.error('Failed to retrieve voice clone status', error)
    reportFailure('clone generation')
    const { generateFailedTitle } = strings.generateAudio.voiceCloning.create.errors
    // A clone that no longer exists only needs a fresh list; other failures are told in a dialog,
    // as this view can't show them any more.
    if (error.status === statusCodes.notFound) this.host.onRefreshClones()
    else void showInfoDialog(generateFailedTitle, { subtitle: error.message, allowCancel: false })
    this.host.onDone(null)
  }

  private startReviewPlayback(url: string): void {
    const review = new Audio(url)
    // Pausing can reject a pending `play()`, and that late call must not stop a newer playback.
    const end = () => this.review === review && this.stopReviewPlayback()
    this.review = review
    this.set({ isReviewPlaying: true })
    review.onended = end
    review.play().catch(error => {
      console.warn('Unable to play back the voice clone recording', error)
      end()
    })
  }

  private stopReviewPlayback(): void {
    this.review?.pause()
    this.review = null
    this.set({ isReviewPlaying: false })
  }

  private discardRecording(): void {
    // Playback stops before its URL is revoked.
    this.stopReviewPlayback()
    if (this.capture) void abortCloneCapture(this.capture)
    if (this.recording) URL.revokeObjectURL(this.recording.url)
    this.capture = null
    this.recording = null
  }
}

/**
 * Lets the host list the clone as being created before its status is known.
 */
function buildCreatingClone(createId: string, name: string): VoiceCloneRecord {
  return { createId, name, provider: DEFAULT_TTS_CLONE_PROVIDER, status: 'creating' }
}

function reportFailure(stage: string): void {
  analytics.voiceCloneAttempted({ status: 'failed' })
  analytics.voiceCloneFailed({ stage })
}
