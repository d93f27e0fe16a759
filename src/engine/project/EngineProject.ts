import type { CanvasColor, Project, TimeRange } from '../Fenra'
import type { FileAccess } from '../media/FileAccess'
import type { MediaLibrary } from '../media/MediaLibrary'
import { Clips } from './Clips'
import { removePoints } from './deletionPoints'
import { copyExcerpt, type Excerpt } from './Excerpt'
import type { Author, ProjectContent } from './ProjectState'
import { ProjectWithSound } from './ProjectWithSound'
import { readProjectJson } from './readProjectJson'
import * as ripple from './rippleEdits'
import { SourceTable } from './SourceTable'
import { emptyTimeline, type Timeline } from './Timeline'
import { wholeTime } from './times'
import { UsedSources } from './usedSources'
import { writeProjectJson } from './writeProjectJson'

/** What projects reach the world through. */
export interface ProjectServices {
  readonly library: MediaLibrary
  readonly files: FileAccess
}

const FRAME_RATE_WITHOUT_PICTURES = 30

/** An empty project. Plug-ins can be added to it only when `withPlugins` is set. */
export function createEngineProject(
  services: ProjectServices,
  editRate: number,
  sampleRate: number,
  withPlugins: boolean,
): EngineProject {
  const content = { timeline: emptyTimeline, metadata: new Map(), editRate, sampleRate, author: null }
  return new EngineProject(services, content, new SourceTable(services.library), withPlugins)
}

/** Touches no media. Throws with a reason for the user when the text isn't a whole project. */
export function createEngineProjectFromJson(
  services: ProjectServices,
  json: string,
  baseFolder = '',
): EngineProject {
  const { content, sources } = readProjectJson(json, baseFolder, services.library)
  return new EngineProject(services, content, sources, true)
}

/**
 * The project that the application edits: an immutable timeline with its history, and the media that it plays. What
 * an edit does stands in the modules beside this one; here every edit becomes a step that can be undone.
 */
export class EngineProject extends ProjectWithSound implements Project {
  private readonly services: ProjectServices
  private author: Author | null
  private clipboard: Excerpt | null = null

  constructor(
    services: ProjectServices,
    content: ProjectContent,
    sources: SourceTable,
    withPlugins: boolean,
  ) {
    super(content, sources, withPlugins)
    this.services = services
    this.author = content.author
  }

  // Timeline

  rippleDelete(start: number, duration: number): void {
    const span = this.spanFrom(start, duration)
    if (span) this.change(ripple.remove(this.timeline, span.start, span.end, false))
  }

  rippleDeleteRangeAndCreateDeletionPoint(start: number, duration: number): void {
    const span = this.spanFrom(start, duration)
    if (span) this.change(ripple.remove(this.timeline, span.start, span.end, true))
  }

  rippleDeleteMultiple(ranges: TimeRange[]): void {
    const spans = ranges
      .map(({ start, duration }) => this.spanFrom(start, duration))
      .filter(span => span !== null)
    this.change(ripple.removeAll(this.timeline, spans))
  }

  rippleInsertSilence(
    time: number,
    duration: number,
    movesBreaksAtTime: boolean,
    autoExtendFrame: boolean,
  ): void {
    const length = wholeTime(duration)
    if (length <= 0) return
    const at = this.placeAt(time)
    const { pictures } = this.timeline
    const frame = autoExtendFrame
      ? Clips.of(ripple.heldFrameAround(pictures, at), length)
      : ripple.noPicture(length)
    const silence = { sound: ripple.silence(length), pictures: frame }
    this.change(ripple.insert(this.timeline, at, silence, movesBreaksAtTime))
  }

  rippleInsert(time: number, path: string, movesBreaksAtTime: boolean, scaleToFit: boolean): number {
    const media = this.loadMedia(path, scaleToFit)
    this.change(ripple.insert(this.timeline, this.placeAt(time), media, movesBreaksAtTime))
    return media.sound.duration
  }

  // The lock of durations concerns only the edit list, which the video editor reads.
  rippleReplace(
    start: number,
    duration: number,
    path: string,
    _durationLock: boolean,
    scaleToFit: boolean,
  ): number {
    const media = this.loadMedia(path, scaleToFit)
    this.replace(start, duration, media)
    return media.sound.duration
  }

  rippleReplaceWithSilence(
    start: number,
    duration: number,
    silenceDuration: number,
    _durationLock: boolean,
  ): void {
    const length = wholeTime(silenceDuration)
    if (length <= 0) this.rippleDelete(start, duration)
    else this.replace(start, duration, { sound: ripple.silence(length), pictures: ripple.noPicture(length) })
  }

  timesOfDeletionPoints(): number[] {
    return [...new Set(this.timeline.deletionPoints.times())]
  }

  restoreDeletionPointAtTime(time: number): void {
    this.change(ripple.restore(this.timeline, wholeTime(time)))
  }

  removeDeletionPointsInRange(start: number, end: number): void {
    const { deletionPoints } = this.timeline
    const remaining = removePoints(deletionPoints, wholeTime(start), wholeTime(end), this.duration)
    if (remaining.size < deletionPoints.size) this.change({ ...this.timeline, deletionPoints: remaining })
  }

  copy(start: number, duration: number): void {
    const span = this.spanFrom(start, duration)
    if (span) this.clipboard = copyExcerpt(this.timeline, span.start, span.end)
  }

  paste(time: number): void {
    if (this.clipboard) this.change(ripple.paste(this.timeline, this.placeAt(time), this.clipboard))
  }

  /** Nothing to do: on this timeline, what holds no media is silence. */
  fillGapsWithSilentMedia(): void {}

  /** Nothing to do: all project files that can be read have separate tracks. */
  upgradeFromSimpleTrack(): void {}

  // Media

  sources(): string[] {
    return this.mediaSources.paths()
  }

  updateSourcePath(source: string, destination: string): void {
    this.mediaSources.move(source, destination)
  }

  rebaseSources(oldFolder: string, newFolder: string): void {
    this.mediaSources.moveFolder(oldFolder, newFolder)
  }

  unloadUnusedSources(): void {
    const used = new UsedSources()
    this.history.forEachState(state => used.add(state.timeline))
    if (this.clipboard) used.add(this.clipboard)
    this.mediaSources.keepOnly(used.numbers)
  }

  hasAIGeneratedContent(start: number, end: number): boolean {
    let isGenerated = false
    const check = ({ source }: { source: number | null }) => {
      if (source !== null && this.mediaSources.get(source).isGenerated) isGenerated = true
    }
    this.timeline.sound.forEachBetween(start, end, check)
    this.timeline.pictures.forEachBetween(start, end, check)
    return isGenerated
  }

  // Pictures

  get hasVisual(): boolean {
    return this.getVisualMediaRangeTimesInRange(0, this.duration).length > 0
  }

  get videoFrameRate(): number {
    let frameRate = 0
    this.timeline.pictures.forEach(({ source }) => {
      if (source !== null) frameRate ||= this.mediaSources.get(source).frameRate
    })
    return frameRate || FRAME_RATE_WITHOUT_PICTURES
  }

  getVisualMediaRangeTimesInRange(start: number, end: number): [start: number, end: number][] {
    const ranges: [number, number][] = []
    this.timeline.pictures.forEachBetween(start, end, ({ source }, clipStart, clipEnd) => {
      const last = ranges.at(-1)
      if (source === null) return
      if (last?.[1] === clipStart) last[1] = Math.min(end, clipEnd)
      else ranges.push([Math.max(start, clipStart), Math.min(end, clipEnd)])
    })
    return ranges
  }

  getCanvasWidth(): number {
    return this.timeline.canvas.width
  }

  getCanvasHeight(): number {
    return this.timeline.canvas.height
  }

  setCanvasWidth(width: number): void {
    this.changeCanvas({ width })
  }

  setCanvasHeight(height: number): void {
    this.changeCanvas({ height })
  }

  getCanvasColor(): CanvasColor {
    return { ...this.timeline.canvas.color }
  }

  setCanvasColorRGBA(r: number, g: number, b: number, a: number): void {
    this.changeCanvas({ color: { r, g, b, a } })
  }

  // Files

  setAuthorVersionInfo(name: string, version: string, platform: string): void {
    this.author = { name, version, platform }
  }

  async toJSON(baseFolder: string): Promise<string> {
    return writeProjectJson(this.content(), this.mediaSources, baseFolder)
  }

  async save(path: string, baseFolder: string): Promise<void> {
    await this.services.files.replaceFile(path, await this.toJSON(baseFolder))
  }

  async saveBackwardCompatibleProject(_path: string, _baseFolder: string): Promise<void> {
    throw notBuilt("Projects in the video editor's older layout")
  }

  async saveKVBAssetProject(_path: string, _baseFolder: string): Promise<void> {
    throw notBuilt('Asset projects for the video editor')
  }

  async clone(): Promise<EngineProject> {
    return new EngineProject(this.services, this.content(), this.mediaSources.clone(), this.withPlugins)
  }

  // Continuous editing with the video editor

  initNewEditList(): void {
    throw notBuilt('Edit lists')
  }

  loadEditList(_path: string): void {
    throw notBuilt('Edit lists')
  }

  saveEditList(_path: string): void {
    throw notBuilt('Edit lists')
  }

  terminateKVBSession(_sessionMapPath: string): void {
    throw notBuilt('Sessions with the video editor')
  }

  private loadMedia(path: string, scaledToFit: boolean): ripple.Insertion {
    const info = this.services.library.probe(path)
    const { hasSound, hasPictures } = info
    const length = wholeTime(info.duration * this.editRate)
    if (length <= 0 || !(hasSound || hasPictures))
      throw new Error(`There is nothing to hear or see in ${path}`)
    const source = this.mediaSources.add(path, info)
    // Opened now, it is soon ready to be played and drawn.
    if (hasSound) this.mediaSources.sound(source, this.sampleRate)
    return {
      sound: hasSound ? Clips.of({ source, offset: 0, normalization: 1 }, length) : ripple.silence(length),
      pictures: hasPictures
        ? Clips.of({ source, offset: 0, held: false, scaledToFit }, length)
        : ripple.noPicture(length),
    }
  }

  private replace(start: number, duration: number, insertion: ripple.Insertion): void {
    const span = this.spanFrom(start, duration)
    this.change(
      span
        ? ripple.replace(this.timeline, span.start, span.end, insertion)
        : ripple.insert(this.timeline, this.placeAt(start), insertion, false),
    )
  }

  private changeCanvas(change: Partial<Timeline['canvas']>): void {
    const canvas = { ...this.timeline.canvas, ...change }
    // A file with such a canvas could never be opened again.
    if (![canvas.width, canvas.height, ...Object.values(canvas.color)].every(isAmount)) {
      throw new RangeError(`Not a canvas: ${JSON.stringify(change)}`)
    }
    this.change({ ...this.timeline, canvas })
  }

  private content(): ProjectContent {
    const { editRate, sampleRate, author } = this
    return { ...this.history.current, editRate, sampleRate, author }
  }
}

const isAmount = (value: number) => value >= 0 && value < Number.POSITIVE_INFINITY

function notBuilt(what: string): Error {
  return new Error(`${what} aren't built yet.`)
}
