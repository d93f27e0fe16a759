import { shallow } from 'zustand/shallow'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { EditTime } from '../../../engine/times'
import type { ProjectEditor } from '../../editor/ProjectEditor'
import { useProjectStore } from '../../editor/useProjectStore'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import { Owner } from '../../foundation/tasks/Owner'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { SegmentCache } from '../../model/project/waveform/segmentCache'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../stores/useWindowDimensions'
import { PlayheadFollower } from './geometry/PlayheadFollower'
import { type TimeSpan, WaveformCalculator } from './geometry/WaveformCalculator'

/** What a running drag adds to the picture. */
interface DragPreview {
  /** The words with a boundary moved, which the project doesn't know of yet. */
  pendingItems?: readonly TranscriptItem[]
  growingSilenceId?: string
}

/** All that the panel's drawing depends on, except for the playhead. */
export interface WaveformPicture {
  offsetX: number
  width: number
  /** A new one with every zoom, and with every edit of sound, words or volume. */
  cache: SegmentCache
  items: readonly TranscriptItem[]
  growingSilenceId: string | undefined
  selection: TimeSpan | null
  isEditingWordBoundary: boolean
}

/**
 * What the waveform panel shows of one project, kept in step with the stores and the playhead. It scrolls here and not
 * while components render, which may happen twice or not at all.
 */
export class WaveformView {
  readonly editor: ProjectEditor
  readonly project: VerboloProject
  readonly calculator: WaveformCalculator
  readonly picture: StoreApi<WaveformPicture>
  /** Apart from the picture: while only the playhead moves, nothing renders. */
  readonly playheadX = createStore(() => 0)
  private readonly follower: PlayheadFollower
  private playheadTime: EditTime
  private preview: DragPreview = {}

  constructor(editor: ProjectEditor) {
    this.editor = editor
    this.project = editor.project
    this.calculator = new WaveformCalculator(this.project.editRate, this.project.sampleRate)
    this.follower = new PlayheadFollower(this.calculator)
    this.playheadTime = editor.playback.getPlaybackEditTime()
    this.picture = createStore(() => this.layOut())
  }

  /** Returns what ends that. While nothing plays or changes, no frames are asked for. */
  follow(): () => void {
    const owned = new Owner()
    let frame: number | null = null
    const readPlayheadNextFrame = () => {
      frame ??= requestAnimationFrame(() => {
        frame = null
        if (useUiOptionsStore.getState().isPlaying) readPlayheadNextFrame()
        this.playheadTime = this.editor.playback.getPlaybackEditTime()
        this.refresh()
      })
    }
    const onChange = () => {
      readPlayheadNextFrame()
      this.refresh()
    }
    for (const store of [useProjectStore, useUiOptionsStore, useSettingsStore, useWindowDimensions]) {
      owned.add(store.subscribe(onChange))
    }
    registerHandler('seek', readPlayheadNextFrame)
    owned.add(() => unregisterHandler('seek', readPlayheadNextFrame))
    owned.add(() => frame !== null && cancelAnimationFrame(frame))
    onChange()
    return () => owned.dispose()
  }

  scrollBy(distance: number): void {
    this.calculator.scrollViewPort(distance)
    this.refresh()
  }

  showPreview(preview: DragPreview): void {
    this.preview = preview
    this.refresh()
  }

  /** For what the pointer has just selected or sought: the view mustn't move away under it. */
  withViewLocked(change: () => void): void {
    this.follower.lockView()
    try {
      change()
    } finally {
      // After the look at the playhead that the change has asked for.
      requestAnimationFrame(() => {
        this.follower.unlockView()
        this.refresh()
      })
    }
  }

  private refresh(): void {
    // The stores tell of the next project before this view has left the page.
    if (this.editor.project !== this.project) return
    const picture = this.layOut()
    if (!shallow(picture, this.picture.getState())) this.picture.setState(picture, true)
  }

  private layOut(): WaveformPicture {
    const { calculator, project, preview, playheadTime: time } = this
    const { selection, isPlaying, isEditingWordBoundary } = useUiOptionsStore.getState()
    const { scrollingMode } = useSettingsStore.getState()
    const { width } = useWindowDimensions.getState().windowSize
    const cache = project.getCache(useProjectStore.getState().samplesPerSegment)
    const { samplesPerSegment, segmentCount } = cache
    calculator.updateDimensions(width, samplesPerSegment, segmentCount, project.durationEditTime, time)
    this.follower.updateViewPort({ scrollingMode, time, selection, isPlaying })
    this.playheadX.setState(calculator.getRelativeXFromTime(time), true)
    return {
      offsetX: calculator.getOffsetX(),
      width,
      cache,
      items: preview.pendingItems ?? project.transcript.items,
      growingSilenceId: preview.growingSilenceId,
      selection: selection.currentSelection,
      isEditingWordBoundary,
    }
  }
}
