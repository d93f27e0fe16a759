import { type PointerEvent as ReactPointerEvent, useEffect, useState } from 'react'
import { buttonNumbers } from '../../foundation/constants'

/** In the window's coordinates. */
export interface PointerPlace {
  readonly x: number
  readonly y: number
}

export interface Drag {
  /** At most once a frame. */
  move(place: PointerPlace): void
  /** Exactly once, after the last move. Without a place when anything but a release ended the drag. */
  end(place: PointerPlace | null): void
}

/**
 * Leads a pressed pointer to a drag until it is released, cancelled or loses its capture. Returns what ends the drag
 * earlier. A drag that missed its end would keep its batch open, and all later edits would join one undo step.
 */
export function followPointer(element: Element, pointerId: number, drag: Drag): () => void {
  const listening = new AbortController()
  let waitingMove: PointerPlace | null = null
  let frame = 0

  const applyWaitingMove = () => {
    const place = waitingMove
    waitingMove = null
    if (place) drag.move(place)
  }
  const end = (place: PointerPlace | null) => {
    if (listening.signal.aborted) return
    listening.abort()
    cancelAnimationFrame(frame)
    if (element.hasPointerCapture(pointerId)) element.releasePointerCapture(pointerId)
    try {
      applyWaitingMove()
    } finally {
      drag.end(place)
    }
  }
  // On the window: an element that has left the page hears nothing, not even that it has lost the capture.
  const listen = (type: PointerEventType, listener: (place: PointerPlace) => void) =>
    window.addEventListener(
      type,
      event => event.pointerId === pointerId && listener({ x: event.clientX, y: event.clientY }),
      { capture: true, signal: listening.signal },
    )

  listen('pointermove', place => {
    if (!waitingMove) frame = requestAnimationFrame(applyWaitingMove)
    waitingMove = place
  })
  listen('pointerup', end)
  listen('pointercancel', () => end(null))
  listen('lostpointercapture', () => end(null))
  element.setPointerCapture(pointerId)
  return () => end(null)
}

/** A hand that only presses moves the pointer no farther than three pixels. */
export const isTremble = (press: PointerPlace, { x, y }: PointerPlace) =>
  Math.hypot(x - press.x, y - press.y) <= 3

/** The drag hears no move before one that is more than a tremble. Then all count, also those back to the press. */
export function ignoreTremble(press: PointerPlace, drag: Drag): Drag {
  let hasBegun = false
  return {
    move(place) {
      hasBegun ||= !isTremble(press, place)
      if (hasBegun) drag.move(place)
    },
    end: place => drag.end(place),
  }
}

type PointerEventType = 'pointermove' | 'pointerup' | 'pointercancel' | 'lostpointercapture'

/**
 * Takes a press and what begins a drag there; only the primary button alone does. The pressed element keeps the
 * pointer, unless another one is named that outlives it.
 */
type StartDrag = (
  press: ReactPointerEvent,
  begin: (place: PointerPlace) => Drag | null,
  element?: Element | null,
) => void

/** One drag at a time, which also ends when the component disappears. */
export function usePointerDrag(): StartDrag {
  const [{ start, stop }] = useState(() => {
    let endDrag = () => {}
    const start: StartDrag = (press, begin, element) => {
      if (!isPrimaryPress(press)) return
      endDrag()
      const drag = begin({ x: press.clientX, y: press.clientY })
      if (drag) endDrag = followPointer(element ?? press.currentTarget, press.pointerId, drag)
    }
    return { start, stop: () => endDrag() }
  })
  useEffect(() => stop, [stop])
  return start
}

export const isPrimaryPress = ({ button, buttons }: ReactPointerEvent) =>
  button === buttonNumbers.leftButton && buttons === 1
