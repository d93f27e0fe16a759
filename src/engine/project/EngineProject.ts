import { isFenraVST, ObservedStatus, ReportedStatus } from '../effects'
import type { CanvasColor, PluginState, Project, TimeRange, VolumeLevels } from '../Fenra'
import type { FileAccess } from '../media/FileAccess'
import type { MediaLibrary } from '../media/MediaLibrary'
import { Clips } from './Clips'
import { copyExcerpt, type Excerpt } from './Excerpt'
import * as chain from './effectChain'
import { parametersOf } from './effectParameters'
import { History } from './History'
import { measureGain } from './loudness'
import type { Author, ProjectContent, ProjectState } from './ProjectState'
import { readProjectJson } from './readProjectJson'
import * as ripple from './rippleEdits'
import { SoundReader } from './SoundReader'
import { SourceTable } from './SourceTable'
import { shiftVolume, type VolumeBasis } from './shiftVolume'
import { planSound } from './soundPlan'
import { TextTrack } from './TextTrack'
import { emptyTimeline, type Timeline } from './Timeline'
import { wholeTime } from './times'
import { UsedSources } from './usedSources'
import { levelsAt, setVolume } from './volumeLine'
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
export class EngineProject implements Project {
  readonly editRate: number
  readonly transcription = this.textTrack('transcription')
  readonly sections = this.textTrack('sections')
  readonly paragraphs = this.textTrack('paragraphs')
  /** Media files by the numbers that clips hold. */
  readonly mediaSources: SourceTable
  private readonly services: ProjectServices
  private readonly withPlugins: boolean
  private readonly history: History<ProjectState>
  private readonly listeners = new Set<() => void>()
  private sampleRate: number
  private author: Author | null
  private clipboard: Excerpt | null = null

  constructor(
    services: ProjectServices,
    { editRate, sampleRate, author, timeline, metadata }: ProjectContent,
    sources: SourceTable,
    withPlugins: boolean,
  ) {
    this.services = services
    this.editRate = editRate
    this.sampleRate = sampleRate
    this.author = author
    this.history = new History({ timeline, metadata })
    this.mediaSources = sources
    this.withPlugins = withPlugins
  }

  /** What is edited right now, safe to keep: the next edit makes another one. */
  get timeline(): Timeline {
    return this.history.current.timeline
  }

  /** Calls the listener after each change of the timeline, until the returned function is called. */
  onChange(listener: () => void): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  get duration(): number {
    return this.timeline.sound.duration
  }

  getAudioSampleRate(): number {
    return this.sampleRate
  }

  setAudioSampleRate(sampleRate: number): void {
    if (sampleRate === this.sampleRate) return
    this.sampleRate = sampleRate
    this.mediaSources.releaseSounds()
  }

  dispose(): void {
    this.listeners.clear()
    this.mediaSources.close()
  }

  // Undo

  get undoCount(): number {
    return this.history.undoCount
  }

  get redoCount(): number {
    return this.history.redoCount
  }

  undo(): void {
    this.history.undo()
    this.tellListeners()
  }

  redo(): void {
    this.history.redo()
    this.tellListeners()
  }

  beginAutoCommandCombining(): void {
    this.history.beginSpan()
  }

  endAutoCommandCombining(): boolean {
    return this.history.endSpan()
  }

  combineLastCommands(): void {
    this.history.combineLastSteps()
  }

  setMaxUndoStackSize(size: number): void {
    this.history.setLimit(size)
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
    const [before] = deletionPoints.splitAt(wholeTime(start), 'after')
    const [, after] = deletionPoints.splitAt(wholeTime(end), 'before')
    if (before.size + after.size >= deletionPoints.size) return
    this.change({ ...this.timeline, deletionPoints: before.followedBy(wholeTime(end), after) })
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

  async whenMediaReady(): Promise<void> {
    await this.whenSoundReady(0, this.duration)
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

  // Volume

  volumeKeyframeTimes(): number[] {
    return this.timeline.volume.times()
  }

  getVolumeAtTime(time: number): VolumeLevels {
    return { ...levelsAt(this.timeline.volume, wholeTime(time)) }
  }

  addVolumeKeyframeAtTime(time: number, { left, right }: VolumeLevels): void {
    const whole = wholeTime(time)
    if (whole < 0 || !(left >= 0 && right >= 0))
      throw new RangeError(`Not a volume: ${left}, ${right} at ${time}`)
    this.change({ ...this.timeline, volume: this.timeline.volume.with(whole, { left, right }) })
  }

  modifyVolumeKeyframeAtTime(time: number, levels: VolumeLevels): void {
    this.addVolumeKeyframeAtTime(time, levels)
  }

  /** The keyframe at 0 stays: the line has to begin somewhere. */
  removeVolumeKeyframeAtTime(time: number): void {
    const whole = wholeTime(time)
    const volume = whole === 0 ? this.timeline.volume : this.timeline.volume.without(whole)
    if (volume !== this.timeline.volume) this.change({ ...this.timeline, volume })
  }

  setVolumeInRange(start: number, duration: number, level: number): void {
    if (!(level >= 0)) throw new RangeError(`Not a volume: ${level}`)
    const span = this.spanFrom(start, duration)
    if (!span) return
    this.change({ ...this.timeline, volume: setVolume(this.timeline.volume, span.start, span.end, level) })
  }

  moveVolumeKeyframesInRangeByDecibelAndAdjustByBasis(
    decibels: number,
    start: number,
    duration: number,
    basis: VolumeBasis,
    minimumDecibels: number,
    maximumDecibels: number,
  ): void {
    const span = this.spanFrom(start, duration)
    if (!span) return
    const limits = [minimumDecibels, maximumDecibels] as const
    const volume = shiftVolume(this.timeline.volume, span.start, span.end, decibels, basis, ...limits)
    this.change({ ...this.timeline, volume })
  }

  setVolumeNormalizationInRange(start: number, duration: number, gain: number): void {
    if (!(gain >= 0 && gain < Number.POSITIVE_INFINITY)) throw new RangeError(`Not a gain: ${gain}`)
    const span = this.spanFrom(start, duration)
    if (span) this.change(normalized(this.timeline, span.start, span.end, gain))
  }

  async calculateNormalizedVolumeForRange(
    start: number,
    duration: number,
    targetLevel: number,
  ): Promise<number> {
    const span = this.spanFrom(start, duration)
    if (!span) return 1
    const timeline = { ...normalized(this.timeline, span.start, span.end, 1), gain: 1 }
    await this.whenSoundReady(span.start, span.end)
    const samples = { first: this.sampleAt(span.start), end: this.sampleAt(span.end) }
    return measureGain(this.reader(timeline), samples, this.sampleRate, targetLevel)
  }

  getGain(): number {
    return this.timeline.gain
  }

  setGain(gain: number): void {
    if (!(gain >= 0 && gain < Number.POSITIVE_INFINITY)) throw new RangeError(`Not a gain: ${gain}`)
    if (gain !== this.timeline.gain) this.change({ ...this.timeline, gain })
  }

  // Sound

  getAudioSamples(startIndex: number, count: number): Float32Array {
    const samples = new Float32Array(Math.max(0, count))
    this.reader().readSamples(startIndex, samples)
    return samples
  }

  getMinMax(startIndex: number, count: number): [minimum: number, maximum: number] {
    const [minima, maxima] = [new Float32Array(1), new Float32Array(1)]
    if (count > 0) this.reader().readMinMax(startIndex, count, count, minima, maxima)
    return [minima[0], maxima[0]]
  }

  getPeaks(
    count: number,
    startIndex: number,
    samplesPerPeak: number,
    stride: number,
    peaks: Float32Array,
  ): void {
    const minima = new Float32Array(count)
    const maxima = peaks.subarray(0, count)
    this.reader().readMinMax(startIndex, samplesPerPeak, stride, minima, maxima)
    for (let index = 0; index < count; index++) maxima[index] = Math.max(maxima[index], -minima[index])
  }

  getMinMaxSegments(
    minima: Float32Array,
    maxima: Float32Array,
    samplesPerSegment: number,
    firstSegment: number,
    count: number,
  ): void {
    const first = firstSegment * samplesPerSegment
    const [lowest, highest] = [minima.subarray(0, count), maxima.subarray(0, count)]
    this.reader().readMinMax(first, samplesPerSegment, samplesPerSegment, lowest, highest)
  }

  // Effects

  getEffects(): string[] {
    return this.timeline.effects.map(effect => effect.id)
  }

  addEffect(effectId: string, sandboxed: boolean): void {
    this.changeEffects(chain.addEffect(this.timeline.effects, effectId, sandboxed, this.withPlugins))
  }

  removeEffect(index: number): void {
    chain.effectAt(this.timeline.effects, index)
    this.changeEffects(this.timeline.effects.toSpliced(index, 1))
  }

  reorderEffect(from: number, to: number): void {
    this.changeEffects(chain.moveEffect(this.timeline.effects, from, to))
  }

  isEffectEnabled(index: number): boolean {
    return this.effectAt(index).enabled
  }

  enableEffect(index: number, enabled: boolean): void {
    if (this.effectAt(index).enabled === enabled) return
    this.changeEffects(chain.changeEffect(this.timeline.effects, index, { enabled }))
  }

  getEffectParameterNames(index: number): string[] {
    return parametersOf(this.effectAt(index).id).map(parameter => parameter.name)
  }

  getEffectParameterValue(index: number, name: string): number {
    return chain.parameterValue(this.timeline.effects, index, name)
  }

  setEffectParameterValue(index: number, name: string, value: number): void {
    this.changeEffects(chain.setParameter(this.timeline.effects, index, name, value))
  }

  hasParameterValueConverter(index: number, name: string): boolean {
    return chain.findParameter(this.timeline.effects, index, name) !== undefined
  }

  /** A text that says nothing to the parameter gives the value that it has. */
  convertStringToNormalizedValue(index: number, name: string, text: string): number {
    const value = chain.findParameter(this.timeline.effects, index, name)?.fromText(text)
    return value ?? this.getEffectParameterValue(index, name)
  }

  convertNormalizedToStringValue(index: number, name: string, value: number): string {
    return chain.findParameter(this.timeline.effects, index, name)?.toText(value) ?? String(value)
  }

  getParameterValueStepCount(index: number, name: string): number {
    return chain.findParameter(this.timeline.effects, index, name)?.stepCount ?? 0
  }

  setEffectMetaDataValue(index: number, key: string, value: string): void {
    const { metadata } = this.effectAt(index)
    if (metadata.get(key) === value) return
    const changed = { metadata: new Map(metadata).set(key, value) }
    this.changeEffects(chain.changeEffect(this.timeline.effects, index, changed))
  }

  getEffectMetaDataValue(index: number, key: string): string {
    return this.effectAt(index).metadata.get(key) ?? ''
  }

  setEffectState(index: number, state: string): void {
    if (this.effectAt(index).state === state) return
    this.changeEffects(chain.changeEffect(this.timeline.effects, index, { state }))
  }

  getEffectState(index: number): string {
    return this.effectAt(index).state
  }

  getEffectPath(effectId: string): string {
    return this.timeline.effects.find(effect => effect.id === effectId)?.path ?? ''
  }

  toggleGUIShown(index: number): void {
    throw new Error(`"${this.effectAt(index).id}" has no window that could be shown`)
  }

  getVSTs(): string[] {
    return []
  }

  async registerVST(path: string, _id: string, _sandboxed: boolean): Promise<void> {
    throw new Error(`The plug-in "${path}" can't be loaded: plug-ins can't be run yet.`)
  }

  getVSTCurrentState(index: number): PluginState {
    return isFenraVST(this.effectAt(index).id)
      ? {
          observedStatus: ObservedStatus.OnlineActive,
          reportedStatus: ReportedStatus.Active,
          revisionNumber: 0,
        }
      : {
          observedStatus: ObservedStatus.OfflineMissing,
          reportedStatus: ReportedStatus.Uninitialized,
          revisionNumber: 0,
        }
  }

  /** No plug-in runs yet, so no state changes by itself. */
  setVstCurrentStateCallback(_callback: ((index: number, state: PluginState) => void) | null): void {}

  // Metadata

  getMetadata(key: string): string {
    return this.history.current.metadata.get(key) ?? ''
  }

  setMetadata(key: string, value: string): void {
    this.rewriteMetadata(metadata => metadata.set(key, value))
  }

  setMetadataWithUndo(key: string, value: string): void {
    const { current } = this.history
    if (current.metadata.get(key) === value) return
    this.history.change({ ...current, metadata: new Map(current.metadata).set(key, value) })
  }

  removeMetadata(key: string): void {
    this.rewriteMetadata(metadata => metadata.delete(key))
  }

  setAuthorVersionInfo(name: string, version: string, platform: string): void {
    this.author = { name, version, platform }
  }

  // Files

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

  private textTrack(name: 'transcription' | 'sections' | 'paragraphs'): TextTrack {
    return new TextTrack(
      () => this.timeline[name],
      keyframes => {
        if (keyframes !== this.timeline[name]) this.change({ ...this.timeline, [name]: keyframes })
      },
    )
  }

  private change(timeline: Timeline): void {
    if (timeline === this.timeline) return
    this.history.change({ ...this.history.current, timeline })
    this.tellListeners()
  }

  private tellListeners(): void {
    for (const listener of this.listeners) listener()
  }

  private changeEffects(effects: chain.EffectChain): void {
    if (effects !== this.timeline.effects) this.change({ ...this.timeline, effects })
  }

  private changeCanvas(change: Partial<Timeline['canvas']>): void {
    this.change({ ...this.timeline, canvas: { ...this.timeline.canvas, ...change } })
  }

  private effectAt(index: number) {
    return chain.effectAt(this.timeline.effects, index)
  }

  private rewriteMetadata(change: (metadata: Map<string, string>) => void): void {
    // Most steps share one map, and go on doing so.
    const rewritten = new Map<ProjectState['metadata'], ProjectState['metadata']>()
    this.history.rewrite(state => {
      const metadata = rewritten.get(state.metadata) ?? new Map(state.metadata)
      if (!rewritten.has(state.metadata)) change(metadata as Map<string, string>)
      rewritten.set(state.metadata, metadata)
      return { ...state, metadata }
    })
  }

  /** Null for a span without any of the project in it. */
  private spanFrom(start: number, duration: number): ripple.Span | null {
    const from = Math.max(0, wholeTime(start))
    const end = Math.min(this.duration, wholeTime(start) + wholeTime(duration))
    return from < end ? { start: from, end } : null
  }

  private placeAt(time: number): number {
    return Math.min(this.duration, Math.max(0, wholeTime(time)))
  }

  private loadMedia(path: string, scaledToFit: boolean): ripple.Insertion {
    const source = this.mediaSources.add(path)
    const { duration, hasSound, hasPictures } = this.mediaSources.get(source)
    const length = wholeTime(duration * this.editRate)
    if (length <= 0 || !(hasSound || hasPictures))
      throw new Error(`There is nothing to hear or see in ${path}`)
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

  private async whenSoundReady(start: number, end: number): Promise<void> {
    const sources = new Set(planSound(this.timeline, start, end).map(sound => sound.source))
    await Promise.all(
      Array.from(sources, source => this.mediaSources.sound(source, this.sampleRate).whenReady()),
    )
  }

  private reader(timeline = this.timeline): SoundReader {
    return new SoundReader(timeline, this.mediaSources, this.sampleRate, this.editRate)
  }

  private sampleAt(time: number): number {
    return Math.floor((time / this.editRate) * this.sampleRate)
  }

  private content(): ProjectContent {
    const { editRate, sampleRate, author } = this
    return { ...this.history.current, editRate, sampleRate, author }
  }
}

function normalized(timeline: Timeline, start: number, end: number, normalization: number): Timeline {
  const sound = timeline.sound.changeBetween(start, end, clip => ({ ...clip, normalization }))
  return { ...timeline, sound }
}

function notBuilt(what: string): Error {
  return new Error(`${what} can't be written or read yet.`)
}
