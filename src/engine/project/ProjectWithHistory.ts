import { History } from './History'
import type { ProjectState } from './ProjectState'
import type { Span } from './rippleEdits'
import { TextTrack } from './TextTrack'
import type { Timeline } from './Timeline'
import type { TextTrackName } from './textTracks'
import { wholeTime } from './times'

/** The lowest layer of a project: a timeline and metadata whose every change is a step that can be undone. */
export abstract class ProjectWithHistory {
  readonly editRate: number
  readonly transcription = this.textTrack('transcription')
  readonly sections = this.textTrack('sections')
  readonly paragraphs = this.textTrack('paragraphs')
  protected readonly history: History<ProjectState>
  private readonly listeners = new Set<() => void>()

  constructor(editRate: number, state: ProjectState) {
    this.editRate = editRate
    this.history = new History(state)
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

  dispose(): void {
    this.listeners.clear()
  }

  get duration(): number {
    return this.timeline.sound.duration
  }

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

  protected change(timeline: Timeline): void {
    if (timeline === this.timeline) return
    this.history.change({ ...this.history.current, timeline })
    this.tellListeners()
  }

  /** Null for a span without any of the project in it. */
  protected spanFrom(start: number, duration: number): Span | null {
    const from = Math.max(0, wholeTime(start))
    const end = Math.min(this.duration, wholeTime(start) + wholeTime(duration))
    return from < end ? { start: from, end } : null
  }

  protected placeAt(time: number): number {
    return Math.min(this.duration, Math.max(0, wholeTime(time)))
  }

  private textTrack(name: TextTrackName): TextTrack {
    return new TextTrack(
      () => this.timeline[name],
      keyframes => {
        if (keyframes !== this.timeline[name]) this.change({ ...this.timeline, [name]: keyframes })
      },
    )
  }

  private tellListeners(): void {
    for (const listener of this.listeners) listener()
  }

  private rewriteMetadata(change: (metadata: Map<string, string>) => void): void {
    // Most steps share one map, and go on doing so.
    const rewritten = new Map<ProjectState['metadata'], Map<string, string>>()
    this.history.rewrite(state => {
      const metadata = rewritten.get(state.metadata) ?? new Map(state.metadata)
      if (!rewritten.has(state.metadata)) change(metadata)
      rewritten.set(state.metadata, metadata)
      return { ...state, metadata }
    })
  }
}
