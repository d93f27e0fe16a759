import type { AudioFilePreview } from '../Fenra'
import type { EngineProject } from '../project/EngineProject'
import type { TimelinePreview } from './TimelinePreview'

/** Plays a project that holds nothing but the file. */
export class FilePreview implements AudioFilePreview {
  private readonly project: EngineProject
  private readonly preview: TimelinePreview
  private hasPlayed = false

  constructor(project: EngineProject, preview: TimelinePreview) {
    this.project = project
    this.preview = preview
  }

  play(): void {
    const { duration } = this.project
    const start = this.preview.currentTime < duration ? this.preview.currentTime : 0
    this.preview.playRange(start, duration - start)
    this.hasPlayed = true
  }

  pause(): void {
    this.preview.pause()
  }

  isPlaying(): boolean {
    return this.hasPlayed && this.preview.isPlaying
  }

  setOutputDeviceIndex(index: number): void {
    this.preview.setOutputDeviceIndex(index)
  }

  dispose(): void {
    this.preview.dispose()
    this.project.dispose()
  }
}
