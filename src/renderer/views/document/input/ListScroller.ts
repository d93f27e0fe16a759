import { sectionScrollingContainerId } from '../../../foundation/screen/interfaceConstants'
import { clamp } from '../../../foundation/values/numeric'
import { firstSectionTop } from '../../../model/transcript/lines/SectionGeometry'
import { getUiOptionsState, setIsScrolledByDrag } from '../../../stores/useUiOptionsStore'
import { SteadyScroller } from '../../controls/SteadyScroller'
import { scriptingDoneOverlayHeight } from '../../scenes/buildTabPath'
import { lastSectionMarginBottom } from '../list/listLayout'

type PointerPlace = Pick<MouseEvent, 'clientX' | 'clientY'>

/** How near to an edge of the list it scrolls, in pixels. */
const edgeMargin = 12
/** Pixels a second for each pixel that the pointer is past the margin. */
const speedPerPixel = 8
const maxSpeed = 1600

interface ListView {
  readonly scrollTop: number
  readonly clientHeight: number
  readonly scrollHeight: number
}

/** What a pointer at a height in the list does: scroll at a speed, and drag to its own height or the nearest in view. */
export function findEdgeDrag({ scrollTop, clientHeight, scrollHeight }: ListView, y: number) {
  // Beside the first and the last line there is nothing to select.
  const top = Math.max(0, firstSectionTop - scrollTop)
  const bottom = Math.min(clientHeight, scrollHeight - lastSectionMarginBottom - scrollTop)
  return { speed: getSpeed({ scrollTop, clientHeight, scrollHeight }, y), y: clamp(y, top, bottom - 1) }
}

function getSpeed({ scrollTop, clientHeight, scrollHeight }: ListView, y: number): number {
  const bottomMargin = getUiOptionsState().scriptingMode ? scriptingDoneOverlayHeight : edgeMargin
  const toSpeed = (pixels: number) => clamp(pixels * speedPerPixel, -maxSpeed, maxSpeed)
  if (y < edgeMargin && scrollTop > 0) return toSpeed(y - edgeMargin)
  const pastBottom = y - (clientHeight - bottomMargin)
  if (pastBottom > 0 && scrollTop + clientHeight < scrollHeight - 1) return toSpeed(pastBottom)
  return 0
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
    tellWhetherItScrolls(speed !== 0)
    this.dragTo({ clientX, clientY: top + y })
  }

  stop(): void {
    this.scroller.stop()
    tellWhetherItScrolls(false)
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

/** At every move of the pointer: the store would wake all who listen to it, also when nothing changes. */
function tellWhetherItScrolls(isScrolling: boolean): void {
  if (getUiOptionsState().isScrolledByDrag !== isScrolling) setIsScrolledByDrag(isScrolling)
}
