import { useEffect } from 'react'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import type { CommandName } from '../../foundation/commands/commandTable'

/** Calls `redraw` until the returned function is called. */
type Listen = (redraw: () => void) => () => void

/**
 * Draws in every frame while something moves, and otherwise once: when `draw` is new, when the movement has ended, and
 * after each `redrawOn`. So an editor that is left alone lets the computer rest.
 */
export function useFrames(draw: () => void, isMoving: boolean, redrawOn: CommandName | Listen): void {
  useEffect(() => {
    let pendingFrame: number | undefined
    const requestFrame = () => {
      pendingFrame ??= requestAnimationFrame(() => {
        pendingFrame = undefined
        if (isMoving) requestFrame()
        draw()
      })
    }
    const stopListening =
      typeof redrawOn === 'string' ? listenTo(redrawOn, requestFrame) : redrawOn(requestFrame)
    requestFrame()
    return () => {
      stopListening()
      if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame)
    }
  }, [draw, isMoving, redrawOn])
}

function listenTo(command: CommandName, redraw: () => void): () => void {
  registerHandler(command, redraw)
  return () => unregisterHandler(command, redraw)
}
