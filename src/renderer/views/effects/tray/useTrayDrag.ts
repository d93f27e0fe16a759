import { type PointerEvent, type RefObject, useRef, useState } from 'react'
import { getState } from '../../../editor/useProjectStore'
import { clamp } from '../../../foundation/values/numeric'
import { usePointerDrag } from '../../controls/pointerDrag'
import { getPlaceAfterMove, moveEffect } from './reordering'

/** From one button to the next, as the style sheet has it. */
const BUTTON_PITCH = 80
/** A shorter way is a click. */
const DRAG_THRESHOLD = 10
/** The share of the pointer's distance from the tray that it scrolls in a frame. */
const SCROLL_RATE = 0.2

interface Lifted {
  from: number
  /** Pixels */
  offset: number
}

const getTarget = ({ from, offset }: Lifted) => from + Math.round(offset / BUTTON_PITCH)

/** Lets the buttons of the tray be dragged to another place in the chain. */
export function useTrayDrag(tray: RefObject<HTMLElement | null>) {
  const startDrag = usePointerDrag()
  const [lifted, setLifted] = useState<Lifted>()
  const hasMoved = useRef(false)

  const press = (event: PointerEvent, from: number) =>
    startDrag(event, start => {
      const frame = tray.current!
      const { appliedEffects } = getState()
      const startY = start.y + frame.scrollTop
      let { y } = start
      let animation = 0
      hasMoved.current = false

      const measure = (): Lifted => {
        const below = appliedEffects.length - 1 - from
        return {
          from,
          offset: clamp(y + frame.scrollTop - startY, -from * BUTTON_PITCH, below * BUTTON_PITCH),
        }
      }
      // In every frame: the tray also scrolls under a pointer that rests beyond its end.
      const follow = () => {
        const { top, bottom } = frame.getBoundingClientRect()
        frame.scrollTop += (y - clamp(y, top, bottom)) * SCROLL_RATE
        const next = measure()
        setLifted(last => (last?.offset === next.offset ? last : next))
        animation = requestAnimationFrame(follow)
      }
      return {
        move(place) {
          y = place.y
          if (hasMoved.current || Math.hypot(place.x - start.x, y - start.y) < DRAG_THRESHOLD) return
          hasMoved.current = true
          follow()
        },
        end(place) {
          cancelAnimationFrame(animation)
          setLifted(undefined)
          // Undo works during a drag: the place may hold another effect by now.
          const isSameChain = getState().appliedEffects === appliedEffects
          if (place && hasMoved.current && isSameChain) moveEffect(from, getTarget(measure()))
        },
      }
    })

  return {
    press,
    liftedIndex: lifted?.from,
    /** The release of a drag is a click too. One by key counts no clicks. */
    endsDrag: (click: { detail: number }) => click.detail > 0 && hasMoved.current,
    /** How far from its place a button is drawn. */
    getShift(index: number): number {
      if (!lifted) return 0
      if (index === lifted.from) return lifted.offset
      return (getPlaceAfterMove(index, lifted.from, getTarget(lifted)) - index) * BUTTON_PITCH
    },
  }
}
