import { expect, test } from 'vitest'
import { placePopover } from './placePopover'

const control = { top: 500, bottom: 530, left: 100, right: 140 }

test.each([
  ['right', 'belowWithAboveFallback', 277, { left: 121, top: 522 }],
  ['right', 'belowWithAboveFallback', 278, { left: 121, bottom: 292 }],
  ['left', 'below', 900, { right: 881, top: 522 }],
  ['right', 'aside', 100, { left: 161, top: 492 }],
  ['left', 'aside', 100, { right: 921, top: 492 }],
] as const)('%s and %s, %i pixels high', (horizontalPosition, verticalPosition, height, style) => {
  const placement = { horizontalPosition, verticalPosition, horizontalAdjustment: 21, verticalAdjustment: -8 }
  expect(placePopover(placement, control, height, { width: 1000, height: 800 }).style).toEqual(style)
})
