import type { Seconds } from '../../../engine/times'
import type { Playback } from '../playback/Playback'
import { Take, type TakeHost } from './Take'

interface Host extends TakeHost {
  readonly playback: Pick<Playback, 'getPlaybackTime' | 'pause' | 'seek'>
}

/** Records from the microphone, one take at a time. */
export class RecordingCommandHandler {
  private readonly editor: Host
  private take: Take | null = null
  private running = Promise.resolve()

  constructor(editor: Host) {
    this.editor = editor
  }

  /** Up to the stop, also during the countdown. */
  get isRunning(): boolean {
    return this.take !== null && !['stopped', 'stopping'].includes(this.take.state)
  }

  /** How long the running recording is. */
  get duration(): Seconds | undefined {
    return this.activeTake?.recorder?.getDuration()
  }

  /** Where the running recording's newest word stands. */
  get newestWordTime(): Seconds | undefined {
    const index = this.activeTake?.incoming?.currentIncomingIndex
    return index === undefined ? undefined : index / this.editor.project.editRate
  }

  private get activeTake(): Take | null {
    return this.take?.state === 'started' ? this.take : null
  }

  /** Completes when the recording is in the project, or was given up. */
  checkPermissionsAndStartRecording(seconds: Seconds): Promise<void> {
    if (this.take) return this.running
    this.take = new Take(this.editor)
    this.running = this.take.run(seconds).finally(() => {
      this.take = null
    })
    return this.running
  }

  onRecordingCountdownComplete(): void {
    this.take?.countdown.resolve()
  }

  stopRecording(): void {
    this.activeTake?.stop()
  }

  async toggleRecording(): Promise<void> {
    if (this.take) this.stopRecording()
    else await this.checkPermissionsAndStartRecording(this.editor.playback.getPlaybackTime())
  }

  /**
   * Completes when nothing is being recorded: what was, is in the project, and a start has been given up. With
   * `isExplained` the caller tells the user why.
   */
  async finish({ isExplained = false } = {}): Promise<void> {
    if (this.take && isExplained) this.take.isEndExplained = true
    this.take?.stop()
    // Who asked for the recording hears of its failure.
    await this.running.catch(() => {})
  }
}
