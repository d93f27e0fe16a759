import { dbToLevel } from '../../foundation/media/levels'
import { Settings } from '../../foundation/settings/Settings'
import { Turns } from '../../foundation/tasks/Turns'
import { AudioRecorder } from '../../recording/microphone/AudioRecorder'
import { MicrophoneChoice } from '../../recording/microphone/MicrophoneChoice'
import { checkMicAccess } from '../../recording/microphone/microphoneAccess'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'

interface Host {
  readonly audioContext: AudioContext
  onProjectModifiedExternalCallback(): void
}

/** The microphone's gain, and its level for the meters. It is listened to only while a meter shows it. */
export class Microphone {
  readonly choice = new MicrophoneChoice()
  private readonly editor: Host
  private readonly turns = new Turns()
  private gain = 1
  private gainNodes: { recording: GainNode; level: GainNode } | undefined
  private micListener: AudioRecorder | null = null

  constructor(editor: Host) {
    this.editor = editor
  }

  getInputGain(): number {
    return this.gain
  }

  /** The gain isn't the project's: changing it is no edit, and doesn't touch the undo step of a recording. */
  setInputDb(decibels: number): void {
    this.gain = dbToLevel(decibels)
    for (const node of Object.values(this.gainNodes ?? {})) node.gain.value = this.gain
    // The views read the gain anew together with the project.
    this.editor.onProjectModifiedExternalCallback()
  }

  readonly getSamplingPeak = (): number => this.micListener?.getSamplingPeak() ?? 0
  readonly getSamplingRms = (): number => this.micListener?.getSamplingRms() ?? 0

  createRecorder(deviceId: string): Promise<AudioRecorder> {
    const limitInSeconds = Settings.recordingTimeLimitInSeconds
    const gainNode = this.getGainNodes().recording
    return AudioRecorder.open(this.editor.audioContext, { gainNode, deviceId, limitInSeconds })
  }

  /** Starts, stops or moves the listening, as the settings and the window want it now. Never fails. */
  resetMicListener(): Promise<void> {
    return this.turns.take(async () => {
      const deviceId = isLevelShown() ? Settings.inputDeviceId : null
      if (deviceId === this.micListener?.deviceId && !this.micListener.hasEnded) return
      await this.stopMicListener()
      if (deviceId) await this.startMicListener(deviceId)
    })
  }

  /** Until the next reset. */
  async stopMicListener(): Promise<void> {
    const listener = this.micListener
    this.micListener = null
    await listener?.stop()
  }

  private async startMicListener(deviceId: string): Promise<void> {
    try {
      this.micListener = await this.createMicListener(deviceId)
      this.micListener?.start()
    } catch (error) {
      console.error('Could not listen to the microphone', error)
      await this.stopMicListener()
    }
  }

  private async createMicListener(deviceId: string): Promise<AudioRecorder | null> {
    if (!(await checkMicAccess())) return null
    return AudioRecorder.open(this.editor.audioContext, { gainNode: this.getGainNodes().level, deviceId })
  }

  /** Two, or the recorder would hear the listener's microphone on top of its own. */
  private getGainNodes() {
    const createGain = () => new GainNode(this.editor.audioContext, { gain: this.gain })
    this.gainNodes ??= { recording: createGain(), level: createGain() }
    return this.gainNodes
  }
}

function isLevelShown(): boolean {
  const { recordingState, isRecordingFlyoutOpen } = getUiOptionsState()
  const behavior = Settings.volumeMeterBehavior
  return (
    behavior === 'micAlways' || behavior === 'smart' || recordingState === 'started' || isRecordingFlyoutOpen
  )
}
