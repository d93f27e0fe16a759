import type { EditTime } from '../../../../engine/times'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import type { Drag } from '../../controls/pointerDrag'
import type { TimeSpan } from '../geometry/WaveformCalculator'
import type { WaveformView } from '../WaveformView'
import { EdgeScroller } from './EdgeScroller'
import { SilenceResizer } from './SilenceResizer'
import { TranscriptEditor } from './TranscriptEditor'

/** The selected words are dragged to the right, and silence grows in front of them. */
export function pressSelectedWords(view: WaveformView, x: number, selection: TimeSpan): Drag {
  const { editor, project, calculator } = view
  // They may have been chosen in the text.
  editor.editing.pointAtSelection('waveform')
  const granularity = project.editIndex(10 ** -calculator.dragTimeDecimalPrecision)
  const resizer = new SilenceResizer(editor, calculator.getTimeFromRelativeX(x), granularity, selection)
  return dragSelected(view, resizer, time => {
    resizer.resizeTo(time)
    view.showPreview({ growingSilenceId: resizer.silenceWordId })
  })
}

export function pressWordBoundary(view: WaveformView, x: number): Drag | null {
  const transcriptEditor = TranscriptEditor.transcriptItemAdjustmentStart(view.editor, view.calculator, x)
  if (!transcriptEditor) return null
  const edit = {
    finalize: () => transcriptEditor.transcriptItemAdjustmentFinalize(),
    cancel: () => transcriptEditor.cancel(),
  }
  return dragSelected(view, edit, (_time, x) => {
    transcriptEditor.transcriptItemAdjustmentUpdate(x)
    view.showPreview({ pendingItems: transcriptEditor.getPendingItems() })
  })
}

/** An edit of what is selected, which is given up when the selection is cleared, as Escape does. */
function dragSelected(
  view: WaveformView,
  edit: { finalize(): void; cancel(): void },
  dragTo: (time: EditTime, x: number) => void,
): Drag {
  const scroller = new EdgeScroller(view, dragTo)
  let state: 'dragging' | 'cleared' | 'ended' = 'dragging'
  const unsubscribe = useUiOptionsStore.subscribe(({ selection }) => {
    if (selection.currentSelection || state !== 'dragging') return
    state = 'cleared'
    // Whoever has cleared it may be in the middle of an edit.
    queueMicrotask(end)
  })

  function end(): void {
    if (state === 'ended') return
    const isCleared = state === 'cleared'
    state = 'ended'
    unsubscribe()
    scroller.stop()
    if (isCleared) edit.cancel()
    else edit.finalize()
    view.showPreview({})
  }

  return { move: ({ x }) => state === 'dragging' && scroller.moveTo(x), end }
}
