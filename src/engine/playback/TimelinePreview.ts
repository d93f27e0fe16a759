import type { FrameChange, OutputDevice, Preview } from '../Fenra'
import type { OpenFrames } from '../pictures/FramePlan'
import { looksTheSame, type PlayedRange, PreviewFrames } from '../pictures/PreviewFrames'
import type { EngineProject } from '../project/EngineProject'
import type { EditLength, EditTime } from '../times'
import { planMix } from './MixPlan'
import type { PlanPlayer } from './PlanPlayer'
import { placeInRun, type Run } from './Run'

/** The devices that sound can go to, as last seen. */
export interface OutputDeviceList {
  list(): OutputDevice[]
  /** Throws when there is no such device any more. */
  idOf(index: number): string
}

interface Playback extends PlayedRange {
  readonly run: Run
  /** Exactly as they were asked for. */
  readonly from: EditTime
  readonly start: EditTime
  /** Infinite when it follows the project's end, wherever edits move that. */
  readonly end: EditTime
}

/** Plays a project. Edits reach the player by themselves, once per batch of commands. */
export class TimelinePreview implements Preview {
  private readonly project: EngineProject
  private readonly devices: OutputDeviceList
  private readonly createPlayer: (sampleRate: number) => PlanPlayer
  private readonly listenings: (() => void)[]
  private readonly frames: PreviewFrames
  private readonly frameListeners = new Set<(change: FrameChange) => void>()
  private player: PlanPlayer | null = null
  /** Where the playhead stands while nothing plays. */
  private position = 0
  private playback: Playback | null = null
  private hasPlayed = false
  private device: number | null = null
  private isPlanOld = true

  constructor(
    project: EngineProject,
    devices: OutputDeviceList,
    createPlayer: (sampleRate: number) => PlanPlayer,
    openFrames: OpenFrames,
  ) {
    this.project = project
    this.devices = devices
    this.createPlayer = createPlayer
    const planSoon = () => this.planSoon()
    this.frames = new PreviewFrames(project, openFrames, () => this.tellFrameChange('ready'))
    let shown = project.timeline
    const followPictures = () => {
      if (!looksTheSame(shown, project.timeline)) this.tellFrameChange('edited')
      shown = project.timeline
    }
    this.listenings = [
      project.onChange(planSoon),
      project.onChange(followPictures),
      project.plugins.onLatencyChange(planSoon),
    ]
  }

  get isPlaying(): boolean {
    if (!this.hasPlayed) throw new Error('Preview is not initialized')
    this.noticeEnd()
    return this.playback !== null
  }

  get currentTime(): EditTime {
    this.noticeEnd()
    const { playback, player } = this
    // An edit may have left the project shorter than that.
    if (!playback || !player) return Math.min(this.position, this.project.duration)
    const heard = player.heardOf(playback.run)
    if (heard === 0) return playback.from
    const time = Math.round(placeInRun(playback.run, heard) * this.unitsPerFrame(player))
    return Math.min(time, playback.end, this.project.duration)
  }

  playRange(start: EditTime, duration: EditLength): void {
    const end = start + duration
    this.play(start, start, end < this.project.duration ? end : Number.POSITIVE_INFINITY, false)
  }

  playRangeLooped(start: EditTime, duration: EditLength): void {
    this.play(start, start, start + duration, true)
  }

  pause(): void {
    this.position = this.currentTime
    this.endPlayback()
    this.player?.stop()
  }

  /** While playing, playback goes on from there: within its range, or beyond it to the project's end. */
  seek(time: EditTime): void {
    this.noticeEnd()
    const { playback } = this
    this.position = time
    this.tellFrameChange('sought')
    if (!playback) return
    const { start, end, isLooped } = playback
    if (time >= start && time < end) this.play(time, start, end, isLooped)
    else this.play(time, time, Number.POSITIVE_INFINITY, false)
  }

  /** How often there was nothing to play: only measurements ask. */
  get gaps(): number {
    return this.player?.gaps ?? 0
  }

  getRms(channel: number): number {
    return this.player?.getRms(channel) ?? 0
  }

  getPeak(channel: number): number {
    return this.player?.getPeak(channel) ?? 0
  }

  setUseSystemDefaultDevice(useDefault: boolean): void {
    if (useDefault) this.setDevice(null)
  }

  setOutputDeviceIndex(index: number): void {
    this.setDevice(index)
  }

  getOutputDevices(): OutputDevice[] {
    return this.devices.list()
  }

  getCurrentFrame(width: number, height: number, buffer: Uint8Array): boolean {
    this.noticeEnd()
    const { playback, player, frames } = this
    if (!playback || !player) return frames.drawPaused(this.currentTime, { width, height }, buffer)
    const played = player.heardOf(playback.run) * this.unitsPerFrame(player)
    frames.drawPlaying(playback, played, { width, height }, buffer)
    return false
  }

  getFrameAtTime(time: EditTime, width: number, height: number, buffer: Uint8Array): boolean {
    return this.frames.drawAt(time, { width, height }, buffer)
  }

  onFrameChange(listener: (change: FrameChange) => void): () => void {
    this.frameListeners.add(listener)
    return () => this.frameListeners.delete(listener)
  }

  /** Frames are drawn at the size that is asked for. */
  setRenderScale(_scale: number, _width: number, _height: number): void {}

  dispose(): void {
    this.playback = null
    this.frames.dispose()
    for (const stop of this.listenings) stop()
    this.player?.dispose()
    this.player = null
  }

  private play(from: EditTime, start: EditTime, end: EditTime, isLooped: boolean): void {
    const deviceId = this.device === null ? '' : this.devices.idOf(this.device)
    const player = this.openPlayer()
    player.setDevice(deviceId)
    if (this.isPlanOld) this.plan(player)
    const unitsPerFrame = this.unitsPerFrame(player)
    const rangeStart = Math.round(start / unitsPerFrame)
    const run = player.start({
      first: Math.round(from / unitsPerFrame),
      rangeStart,
      rangeEnd: Math.max(rangeStart + 1, Math.round(end / unitsPerFrame)),
      isLooped,
    })
    this.playback = { run, from, start, end, isLooped }
    this.hasPlayed = true
  }

  private openPlayer(): PlanPlayer {
    const sampleRate = this.project.getAudioSampleRate()
    if (this.player?.sampleRate !== sampleRate) {
      this.player?.dispose()
      this.player = this.createPlayer(sampleRate)
      this.isPlanOld = true
    }
    return this.player!
  }

  private setDevice(index: number | null): void {
    this.device = index
    const isKnown = index === null || this.devices.list().length > index
    if (this.player && isKnown) this.player.setDevice(index === null ? '' : this.devices.idOf(index))
  }

  /** All commands of a batch run before the plan is made once. Without playback, the next start makes it. */
  private planSoon(): void {
    if (this.isPlanOld) return
    this.isPlanOld = true
    queueMicrotask(() => {
      if (this.isPlanOld && this.playback && this.player) this.plan(this.player)
    })
  }

  private plan(player: PlanPlayer): void {
    this.isPlanOld = false
    player.setPlan(planMix(this.project, player.sampleRate))
  }

  private noticeEnd(): void {
    if (!this.playback || !this.player?.hasEnded(this.playback.run)) return
    this.position = Math.min(this.playback.end, this.project.duration)
    this.endPlayback()
  }

  private endPlayback(): void {
    this.playback = null
    this.frames.stopPlaying()
  }

  private tellFrameChange(change: FrameChange): void {
    for (const listener of [...this.frameListeners]) listener(change)
  }

  private unitsPerFrame(player: PlanPlayer): number {
    return this.project.editRate / player.sampleRate
  }
}
