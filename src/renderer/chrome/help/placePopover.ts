import type { CSSProperties } from 'react'

export interface Placement {
  /** The side to which the popover extends from its control. */
  horizontalPosition: 'left' | 'right'
  verticalPosition: 'above' | 'below' | 'aside' | 'belowWithAboveFallback'
  /** Pixels, to the right and downwards. */
  horizontalAdjustment?: number
  verticalAdjustment?: number
}

type Edges = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>

/** On which side of the control a popover of that height stands, and its edges in the window. */
export function placePopover(
  placement: Placement,
  control: Edges,
  height: number,
  window: Pick<DOMRect, 'width' | 'height'>,
) {
  const { horizontalPosition, horizontalAdjustment = 0 } = placement
  const [side, shift] = getAdjustedPositionIfOverflowing(placement, control.bottom + height, window.height)
  const [nearEdge, farEdge] = side === 'aside' ? (['right', 'left'] as const) : (['left', 'right'] as const)
  const style: CSSProperties = {
    ...(horizontalPosition === 'right'
      ? { left: control[nearEdge] + horizontalAdjustment }
      : { right: window.width - control[farEdge] + horizontalAdjustment }),
    ...(side === 'above'
      ? { bottom: window.height - control.top - shift }
      : { top: (side === 'aside' ? control.top : control.bottom) + shift }),
  }
  return { side, style }
}

function getAdjustedPositionIfOverflowing(placement: Placement, bottom: number, windowHeight: number) {
  const { verticalPosition, verticalAdjustment = 0 } = placement
  if (verticalPosition !== 'belowWithAboveFallback') return [verticalPosition, verticalAdjustment] as const
  const overflows = bottom + verticalAdjustment >= windowHeight
  return overflows ? (['above', -verticalAdjustment] as const) : (['below', verticalAdjustment] as const)
}
