import { elementHasParentWithClass } from '../../../foundation/screen/elements'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { isTremble } from '../../controls/pointerDrag'

/** Milliseconds in which another click makes a double click. */
const doubleClickTime = 500

/**
 * Puts scrolling off from a press in the list until its button is up and no double click can follow. The words would
 * run away under the pointer, and the drag or the second click would hit others.
 */
export class ScrollDelay {
  private press: MouseEvent | null = null
  private timer: ReturnType<typeof setTimeout> | undefined
  private scroll: (() => void) | null = null
  private isPlaceChosen = false

  /** Instead of the scrolling that waits. */
  run(scroll: (() => void) | null): void {
    if (this.isPlaceChosen) return
    this.scroll = scroll
    if (!this.press) this.end()
  }

  /** For a command that scrolls after an edit: what this has moved would take the list away again. */
  readonly giveWay = (): void => {
    this.scroll = null
    this.isPlaceChosen = true
    requestAnimationFrame(() => {
      this.isPlaceChosen = false
    })
  }

  listen(signal: AbortSignal): void {
    const notePress = (event: MouseEvent) => {
      const isInList = elementHasParentWithClass(event.target, classNames.scriptSectionContainer)
      if (event.button !== 0 || !isInList) return this.end()
      this.stopTimer()
      this.press = event
    }
    const notePlace = (event: MouseEvent) => {
      if (event.buttons === 0 && this.press && !isTremble(this.press, event)) this.end()
    }
    const noteRelease = (event: MouseEvent) => {
      notePlace(event)
      if (this.press) this.timer = setTimeout(() => this.end(), doubleClickTime)
    }
    const noteKey = () => this.timer !== undefined && this.end()
    const options = { signal, capture: true }
    document.addEventListener('mousedown', notePress, options)
    document.addEventListener('mousemove', notePlace, options)
    document.addEventListener('mouseup', noteRelease, options)
    document.addEventListener('keydown', noteKey, options)
    // Not in the capture phase, where every field that loses the focus is heard.
    window.addEventListener('blur', () => this.end(), { signal })
    signal.addEventListener('abort', () => this.stopTimer())
  }

  private end(): void {
    const { scroll } = this
    this.stopTimer()
    this.press = null
    this.scroll = null
    scroll?.()
  }

  private stopTimer(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}
