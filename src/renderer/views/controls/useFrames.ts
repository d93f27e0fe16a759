import { useEffect } from 'react'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import type { CommandName } from '../../foundation/commands/commandTable'

/**
 * Draws in every frame while something moves, and otherwise once: when `draw` is new, when the movement has ended, and
 * after each command `redrawOn`. So an editor that is left alone lets the computer rest.
 */
export function useFrames(draw: () => void, isMoving: boolean, redrawOn: CommandName): void {
  useEffect(() => {
    let pendingFrame: number | undefined
    const requestFrame = () => {
      pendingFrame ??= requestAnimationFrame(() => {
        pendingFrame = undefined
        if (isMoving) requestFrame()
        draw()
      })
    }
    registerHandler(redrawOn, requestFrame)
    requestFrame()
    return () => {
      unregisterHandler(redrawOn, requestFrame)
      if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame)
    }
  }, [draw, isMoving, redrawOn])
}
