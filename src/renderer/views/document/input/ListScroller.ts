import { sectionScrollingContainerId } from '../../../foundation/screen/interfaceConstants'
import { clamp } from '../../../foundation/values/numeric'
import { firstSectionTop, lineHeight } from '../../../model/transcript/lines/SectionGeometry'
import { getUiOptionsState } from '../../../stores/useUiOptionsStore'
import { SteadyScroller } from '../../controls/SteadyScroller'
import { scriptingDoneOverlayHeight } from '../../scenes/buildTabPath'
import { lastSectionMarginBottom } from '../list/listLayout'

type PointerPlace = Pick<MouseEvent, 'clientX' | 'clientY'>

/** How near to the list's top it scrolls, in pixels. At the bottom it is where the list keeps clear of the tab. */
const topMargin = 12
/** Pixels a second for each pixel that the pointer is past the margin. */
const speedPerPixel = 8
const maxSpeed = 1600

interface ListView {
  readonly scrollTop: number
  readonly clientHeight: number
  readonly scrollHeight: number
}

/** What a pointer at a height in the list does: scroll at a speed, and drag to a line that is in view. */
export function findEdgeDrag({ scrollTop, clientHeight, scrollHeight }: ListView, y: number) {
  const bottom = clientHeight - scriptingDoneOverlayHeight
  const toSpeed = (pixels: number) => clamp(pixels * speedPerPixel, -maxSpeed, maxSpeed)
  // Half a line would be scrolled into view at once, and the next one with it: these heights lie in whole lines.
  if (y < topMargin && scrollTop > 0) return { speed: toSpeed(y - topMargin), y: lineHeight - 1 }
  if (y > bottom && scrollTop + clientHeight < scrollHeight - 1)
    return { speed: toSpeed(y - bottom), y: bottom - lineHeight }
  // Beside the first and the last line there is nothing to select.
  const end = scrollHeight - lastSectionMarginBottom - scrollTop
  return { speed: 0, y: clamp(y, firstSectionTop - scrollTop, end - 1) }
}

/** Takes a drag to the words under its pointer, and scrolls on while that rests at an edge of the list or beyond. */
export class ListScroller {
  private readonly dragTo: (place: PointerPlace) => void
  private readonly hasSelection: () => boolean
  private readonly scroller = new SteadyScroller(pixels => this.scrollBy(pixels))
  private place: PointerPlace = { clientX: 0, clientY: 0 }

  constructor(dragTo: (place: PointerPlace) => void, hasSelection: () => boolean, signal: AbortSignal) {
    this.dragTo = dragTo
    this.hasSelection = hasSelection
    const stop = () => this.stop()
    document.addEventListener('mouseup', stop, { signal })
    // The release may be another window's.
    window.addEventListener('blur', stop, { signal })
    signal.addEventListener('abort', stop)
  }

  moveTo({ clientX, clientY }: PointerPlace): void {
    this.place = { clientX, clientY }
    const list = document.getElementById(sectionScrollingContainerId)
    if (!list) return
    const { top } = list.getBoundingClientRect()
    const { speed, y } = findEdgeDrag(list, clientY - top)
    this.scroller.setSpeed(speed)
    this.dragTo({ clientX, clientY: top + y })
  }

  stop(): void {
    this.scroller.stop()
  }

  private scrollBy(pixels: number): void {
    // Keys work during a drag: Escape, Delete or one that opens a dialog ends it.
    if (!this.hasSelection() || getUiOptionsState().blockingModalsVisible > 0) {
      this.stop()
    } else {
      document.getElementById(sectionScrollingContainerId)?.scrollBy(0, pixels)
      this.moveTo(this.place)
    }
  }
}
