import type { SelectionManager } from '../transcript/selection/SelectionManager'
import type { Transcript } from '../transcript/Transcript'
import type { TranscriptModel } from '../transcript/TranscriptModel'
import type { VerboloTime } from '../transcript/VerboloTime'
import { CurrentSelectionUndoStack } from './CurrentSelectionUndoStack'
import type { KelvistaModel } from './engine/KelvistaModel'
import { createCache, type SegmentCache } from './waveform/segmentCache'

/**
 * How a project changes: what runs in `update` is one undo step, after which words, scenes and waveform are read from
 * the engine's project again and the callbacks learn of it.
 */
export abstract class UpdatableProject {
  readonly audioModel: KelvistaModel
  readonly transcriptModel: TranscriptModel
  readonly selectionManager: SelectionManager
  undeletePoints: readonly VerboloTime[] = []
  /** New with every change, and only good for comparing. */
  lastModified = 0
  isDisposed = false

  private readonly currentSelectionUndoStack: CurrentSelectionUndoStack
  private updateCallbacks: readonly ((project: this, updateRenderingData: boolean) => void)[] = []
  private currentCache: SegmentCache | null = null
  private isWaitingForMedia = false
  /** Whether the engine's project has changed since the words were read from it. */
  private isTranscriptOld = true
  // What holds the current batch open: a gesture, and functions that haven't returned.
  private isGestureOpen = false
  private runningChanges = 0

  constructor(
    audioModel: KelvistaModel,
    transcriptModel: TranscriptModel,
    selectionManager: SelectionManager,
  ) {
    this.audioModel = audioModel
    this.transcriptModel = transcriptModel
    this.selectionManager = selectionManager
    this.currentSelectionUndoStack = new CurrentSelectionUndoStack(selectionManager)
    audioModel.stepCompanion = this.currentSelectionUndoStack
    audioModel.csProject.onChange(() => {
      this.isTranscriptOld = true
    })
  }

  /** Ends the engine's project too. Its player has to end first. */
  dispose(): void {
    this.isDisposed = true
    this.updateCallbacks = []
    this.setCurrentCache(null)
    this.audioModel.dispose()
  }

  get transcript(): Transcript {
    return this.transcriptModel.transcript
  }

  /** With the samples of a recording in progress. */
  abstract get sampleCount(): number

  /**
   * Runs a change as one undo step; inside another change it becomes part of that one. With `addToUndoStack` false it
   * joins the step before. Without `updateRenderingData` words and waveform stay as they are: for changes that don't
   * move anything.
   */
  update<Value>(change: () => Value, addToUndoStack = true, updateRenderingData = true): Value {
    this.beginChange()
    try {
      return change()
    } finally {
      this.endChange(addToUndoStack, updateRenderingData)
    }
  }

  /** What others change before it completes belongs to the same undo step. */
  async updateAsync<Value>(change: () => PromiseLike<Value>, updateRenderingData = true): Promise<Value> {
    this.beginChange()
    try {
      return await change()
    } finally {
      this.endChange(true, updateRenderingData)
    }
  }

  /** For a gesture of several events: all changes up to `endUpdate` are one undo step. */
  startUpdate(): void {
    this.isGestureOpen = true
    this.audioModel.startUpdate()
  }

  /** Whether that added a step. */
  endUpdate(updateRenderingData = true): boolean {
    this.isGestureOpen = false
    const hasNewStep = this.closeBatch(true)
    this.updateTimeStamp(updateRenderingData)
    return hasNewStep
  }

  private beginChange(): void {
    // Some gestures open and close the batch on the audio model itself, also while a change is waiting.
    const { batchUpdateInProgress } = this.audioModel
    if (this.runningChanges === 0 || !batchUpdateInProgress) this.isGestureOpen = batchUpdateInProgress
    this.runningChanges++
    this.audioModel.startUpdate()
  }

  private endChange(addToUndoStack: boolean, updateRenderingData: boolean): void {
    this.runningChanges--
    this.closeBatch(addToUndoStack)
    this.updateTimeStamp(updateRenderingData)
  }

  private closeBatch(addToUndoStack: boolean): boolean {
    if (this.isGestureOpen || this.runningChanges > 0) return false
    this.completeSections()
    // A batch without edits adds no step: folding it would join two steps of the user.
    if (!this.audioModel.endUpdate()) return false
    if (!addToUndoStack) this.audioModel.combineLastCommands()
    return addToUndoStack
  }

  /** All words belong to a scene, and a scene starts with a paragraph: otherwise words are shown in the wrong one. */
  protected completeSections(): void {
    const { sectionsModel } = this.transcriptModel
    if (this.audioModel.duration === 0) return
    if (!sectionsModel.hasSectionAtTime(0)) {
      const [first] = sectionsModel.getSectionTimes()
      if (first === undefined) sectionsModel.addSectionAtTime(0, {})
      else sectionsModel.moveSection(first, 0)
    }
    for (const time of sectionsModel.getSectionTimes()) {
      if (!sectionsModel.hasParagraphAtTime(time)) sectionsModel.addParagraphAtTime(time)
    }
  }

  /** Marks a change that needs no undo step. */
  updateTimeStamp(updateRenderingData: boolean): void {
    this.lastModified++
    if (updateRenderingData) {
      this.setCurrentCache(null)
      this.refreshTranscript()
    }
    this.doCallbacks(updateRenderingData)
  }

  /** The words after what the running change has done so far. */
  refreshTranscript(): Transcript {
    if (this.isTranscriptOld) {
      this.isTranscriptOld = false
      this.undeletePoints = this.audioModel.getUndeletePoints()
      this.transcriptModel.updateTranscriptFromFenra(true)
    }
    return this.transcript
  }

  addCallback(...callbacks: ((project: this, updateRenderingData: boolean) => void)[]): void {
    this.updateCallbacks = [...this.updateCallbacks, ...callbacks]
  }

  removeCallback(callback: (project: this, updateRenderingData: boolean) => void): void {
    this.updateCallbacks = this.updateCallbacks.filter(other => other !== callback)
  }

  doCallbacks(updateRenderingData: boolean): void {
    for (const callback of this.updateCallbacks) callback(this, updateRenderingData)
  }

  // --- Undo

  get canUndo(): boolean {
    return this.audioModel.undoCount > 0
  }

  get canRedo(): boolean {
    return this.audioModel.redoCount > 0
  }

  undo(): void {
    if (!this.canUndo) return
    this.audioModel.undo()
    this.updateTimeStamp(true)
    this.currentSelectionUndoStack.undo()
  }

  redo(): void {
    if (!this.canRedo) return
    this.audioModel.redo()
    this.updateTimeStamp(true)
    this.currentSelectionUndoStack.redo()
  }

  clearUndoStack(): void {
    this.audioModel.clearUndoStack()
  }

  // --- The waveform

  /** Of the last segment size that was asked for, until the sound changes. */
  getCache(samplesPerSegment: number): SegmentCache {
    if (this.currentCache?.samplesPerSegment === samplesPerSegment) return this.currentCache
    const cache = createCache(this, samplesPerSegment)
    this.setCurrentCache(cache)
    if (!this.isWaitingForMedia && !this.audioModel.csProject.isMediaReady()) {
      void this.drawAgainWhenMediaReady()
    }
    return cache
  }

  /** Only once, however often was drawn meanwhile: each edit and each step of a zoom takes a new cache. */
  private async drawAgainWhenMediaReady(): Promise<void> {
    this.isWaitingForMedia = true
    await this.audioModel.csProject.whenMediaReady()
    this.isWaitingForMedia = false
    this.setCurrentCache(null)
    this.doCallbacks(true)
  }

  setCurrentCache(cache: SegmentCache | null): void {
    const previous = this.currentCache
    this.currentCache = cache
    previous?.release()
  }
}
