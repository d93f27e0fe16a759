import type { FrameChange, OutputDevice, Preview, Project } from '../../../../engine/Fenra'
import type { EditTime } from '../../../../engine/times'
import { dbToLevel } from '../../../foundation/media/levels'
import { numberOfColorChannelsInVideo, swapRedBlueChannels } from '../../../foundation/media/videoFrames'
import { Settings } from '../../../foundation/settings/Settings'
import { clamp } from '../../../foundation/values/numeric'

/** A project's player. It owns the engine's preview, and says when playback starts and stops. */
export class FenraNodePreview {
  private readonly project: Project
  private readonly simplePreview: Preview
  private readonly onPlayback: (isPlaying: boolean) => void
  private readonly timeGetCurrentVideoFrame = Settings.timeVideoFrameCalls
  private maxPeak = 0
  /** While playback is watched. */
  private animationHandle: number | null = null
  private width: number
  private height: number
  /** Every frame is drawn from this one buffer. */
  private imageBuffer: Uint8Array

  constructor(project: Project, preview: Preview, onPlayback: (isPlaying: boolean) => void) {
    this.project = project
    this.simplePreview = preview
    this.onPlayback = onPlayback
    this.width = project.hasVisual ? project.getCanvasWidth() : 0
    this.height = project.hasVisual ? project.getCanvasHeight() : 0
    this.imageBuffer = createImageBuffer(this.width, this.height)
  }

  // Playback

  /** From the playhead on, or from the beginning when it stands at the end. */
  play(): void {
    const { duration } = this.project
    const current = this.simplePreview.currentTime
    const start = current < duration ? current : 0
    this.start(() => this.simplePreview.playRange(start, duration - start))
  }

  playRange(start: EditTime, end: EditTime, loop: boolean): void {
    if (start >= end) return
    this.start(() => {
      if (loop) this.simplePreview.playRangeLooped(start, end - start)
      else this.simplePreview.playRange(start, end - start)
    })
  }

  pause(): void {
    this.simplePreview.pause()
  }

  seek(time: EditTime): void {
    this.simplePreview.seek(clamp(time, 0, this.project.duration))
  }

  getCurrentTime(): EditTime {
    return this.simplePreview.currentTime
  }

  getIsPlaying(): boolean {
    try {
      return this.simplePreview.isPlaying
    } catch (error) {
      // Before the first start. Everyone may ask by then.
      if (error instanceof Error && error.message === 'Preview is not initialized') return false
      throw error
    }
  }

  dispose(): void {
    this.pause()
    if (this.animationHandle !== null) this.reportStop()
    this.simplePreview.dispose()
  }

  // Levels and devices

  getRms(channel: number): number {
    return this.simplePreview.getRms(channel)
  }

  getPeak(channel: number): number {
    const peak = this.simplePreview.getPeak(channel)
    this.maxPeak = Math.max(this.maxPeak, peak)
    return peak
  }

  /** The highest that `getPeak` gave since playback started or the last reset. */
  getMaxPeak(): number {
    return this.maxPeak
  }

  resetMaxPeak(): void {
    this.maxPeak = 0
  }

  setOutputDb(decibels: number): void {
    this.project.setGain(dbToLevel(decibels))
  }

  setUseSystemDefaultDevice(useDefault: boolean): void {
    this.simplePreview.setUseSystemDefaultDevice(useDefault)
  }

  setOutputDeviceIndex(index: number): void {
    this.simplePreview.setOutputDeviceIndex(index)
  }

  getOutputDevices(): OutputDevice[] {
    return this.simplePreview.getOutputDevices()
  }

  // Pictures, as red, green, blue and alpha bytes

  /** The best that is decoded so far. The next call overwrites it. */
  getCurrentVideoFrame(): Uint8Array {
    if (this.imageBuffer.length === 0) {
      console.warn('Image buffer size does not match the expected size, skipping render.')
      return this.imageBuffer
    }
    if (this.timeGetCurrentVideoFrame) console.time('getCurrentFrame')
    this.simplePreview.getCurrentFrame(this.width, this.height, this.imageBuffer)
    if (this.timeGetCurrentVideoFrame) console.timeEnd('getCurrentFrame')
    swapRedBlueChannels(this.width, this.height, this.imageBuffer)
    return this.imageBuffer
  }

  /** A frame that isn't ready is nothing but the canvas. */
  getFrameAtTime(time: EditTime, width: number, height: number) {
    const pixels = createImageBuffer(width, height)
    const isReady = this.simplePreview.getFrameAtTime(time, width, height, pixels)
    swapRedBlueChannels(width, height, pixels)
    return { pixels, isReady }
  }

  /** Tells when to draw again, until the returned function is called. */
  onFrameChange(listener: (change: FrameChange) => void): () => void {
    return this.simplePreview.onFrameChange(listener)
  }

  setPreviewScale(width: number, height: number, scale: number): void {
    this.width = width
    this.height = height
    this.imageBuffer = createImageBuffer(width, height)
    this.simplePreview.setRenderScale(scale, width, height)
  }

  // Effects

  setEffectParameterValue(index: number, name: string, value: number): void {
    this.project.setEffectParameterValue(index, name, value)
  }

  addEffect(effectId: string, sandboxed = false): void {
    this.project.addEffect(effectId, sandboxed)
  }

  removeEffect(index: number): void {
    this.project.removeEffect(index)
  }

  setEffectMetaData(index: number, key: string, value: string): void {
    this.project.setEffectMetaDataValue(index, key, value)
  }

  private start(begin: () => void): void {
    this.onPlayback(true)
    try {
      begin()
    } finally {
      // Also after a failure: who heard of a start waits for the stop.
      this.maxPeak = 0
      this.stopWatching()
      this.watchOnNextFrame()
    }
  }

  private watchOnNextFrame(): void {
    this.animationHandle = requestAnimationFrame(() => {
      if (this.getIsPlaying()) this.watchOnNextFrame()
      else this.reportStop()
    })
  }

  private reportStop(): void {
    this.stopWatching()
    this.onPlayback(false)
  }

  private stopWatching(): void {
    if (this.animationHandle !== null) cancelAnimationFrame(this.animationHandle)
    this.animationHandle = null
  }
}

const createImageBuffer = (width: number, height: number) =>
  new Uint8Array(width * height * numberOfColorChannelsInVideo)
