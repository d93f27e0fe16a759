import { expect, test } from 'vitest'
import { hexToRgb, hexWithOpacity } from './colors'

test('reads colours of three and six digits', () => {
  for (const white of ['#FFF', 'fff', '#ffffff']) expect(hexToRgb(white)).toEqual({ r: 255, g: 255, b: 255 })
  expect(hexWithOpacity('#7666c3', 0.5)).toBe('rgba(118, 102, 195, 0.5)')
  expect(() => hexToRgb('#12345')).toThrow('Error executing hexToRgb with hex #12345')
})
