import { expect, test } from 'vitest'
import type { Rectangle } from '../../shell/Shell'
import { restoreWindowBounds } from './windowBounds'

const display = (width: number, height: number, x = 0) => {
  const bounds = { x, y: 0, width, height }
  return { bounds, workArea: { ...bounds, height: height - 40 } }
}

test.each([
  ['a common screen', null, [display(1920, 1080)], { x: 144, y: 81, width: 1632, height: 918 }],
  ['a huge screen', null, [display(5000, 3000)], { x: 688, y: 582, width: 3624, height: 1836 }],
  [
    'the second screen',
    { x: 2000.4, y: 10, width: 1500, height: 900 },
    [display(1920, 1080), display(1920, 1080, 1920)],
    { x: 2000, y: 10, width: 1500, height: 900 },
  ],
  [
    'a screen that is gone',
    { x: 2000, y: 10, width: 1500, height: 900 },
    [display(1920, 1080)],
    { x: 144, y: 81, width: 1632, height: 918 },
  ],
  [
    'a common screen where the saved size is damaged',
    { x: 20, y: 10 } as Rectangle,
    [display(1920, 1080)],
    { x: 144, y: 81, width: 1632, height: 918 },
  ],
])('the window opens on %s', (_, saved, displays, expected) => {
  expect(restoreWindowBounds(saved, displays)).toEqual(expected)
})
