import { useLayoutEffect, useRef } from 'react'
import { waveformEditorPanelDimensions } from '../../foundation/screen/interfaceConstants'
import { calculateProjection } from '../../foundation/values/numeric'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import styles from './WaveformPanel.module.css'
import type { WaveformView } from './WaveformView'

const { scrollbarHeight, scrollbarPadding } = waveformEditorPanelDimensions
/** Longer rows are mapped onto this. */
const maxScrollBarWidth = 200_000

export function WaveformScrollbar({ view }: { view: WaveformView }) {
  const element = useRef<HTMLDivElement>(null)
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  const { viewPort } = view.calculator
  const { offsetX, totalWidth, visibleWidth } = viewPort
  const maxOffset = viewPort.getMaxOffset()
  const contentWidth = Math.min(totalWidth, maxScrollBarWidth) - scrollbarPadding
  const scrollRange = contentWidth - (visibleWidth - scrollbarPadding)
  /** Where bar and view last agreed. The event doesn't tell whether the user scrolled or we did. */
  const agreed = useRef({ scrollLeft: 0, offsetX: 0, maxOffset })

  useLayoutEffect(() => {
    const bar = element.current!
    if (offsetX === agreed.current.offsetX && maxOffset === agreed.current.maxOffset) return
    bar.scrollLeft = maxOffset > 0 ? calculateProjection(offsetX, 0, maxOffset, 0, scrollRange) : 0
    agreed.current = { scrollLeft: bar.scrollLeft, offsetX, maxOffset }
  }, [offsetX, maxOffset, scrollRange])

  function onScroll(): void {
    const { scrollLeft } = element.current!
    if (scrollLeft === agreed.current.scrollLeft || maxOffset <= 0) return
    const wanted = Math.round(calculateProjection(scrollLeft, 0, scrollRange, 0, maxOffset))
    agreed.current = { scrollLeft, offsetX: wanted, maxOffset }
    view.scrollBy(wanted - view.calculator.getOffsetX())
  }

  return (
    <div
      ref={element}
      className={`${styles.scrollbar} ${sharedStyles.lightScrollbarStyles}`}
      style={{ height: scrollbarHeight, insetInline: scrollbarPadding / 2 }}
      inert={isPlaying}
      tabIndex={-1}
      onScroll={onScroll}
    >
      <div style={{ width: Math.max(0, contentWidth), height: 1 }} />
    </div>
  )
}
