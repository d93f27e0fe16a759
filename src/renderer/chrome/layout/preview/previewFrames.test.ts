/*
 * Checks how the preview's size follows from canvas, panel and pixel ratio.
 */
import { expect, test } from 'vitest'
import { getPreviewSize } from './previewFrames'

test('the picture keeps its shape, and is drawn in the pixels of the display', () => {
  // 280 less two margins of 5 is 270; 270 * 1920 / 1080 = 480; the scale is 270 * 2 / 1080 = 0.5.
  expect(getPreviewSize(1920, 1080, 280, 2)).toEqual({
    width: 480,
    height: 270,
    pixelWidth: 960,
    pixelHeight: 540,
    scale: 0.5,
  })
})

test.each([
  ['a canvas without height', 0, 320],
  ['a window that leaves the panel no room', 1080, -20],
])('nothing is drawn of %s', (_what, canvasHeight, panelHeight) => {
  expect(getPreviewSize(1920, canvasHeight, panelHeight, 1).scale).toBe(0)
})
