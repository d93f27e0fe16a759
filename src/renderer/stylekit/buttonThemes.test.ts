import { expect, test } from 'vitest'
import { getButtonTheme, getNewTheme } from './buttonThemes'
import { NvxButtonType, type NvxThemeNameV1V2 } from './enumerations'

const types = Object.values(NvxButtonType)

test('only secondary and tertiary buttons of the newer themes show that they are selected', () => {
  const showsSelection = (theme: NvxThemeNameV1V2) =>
    types.filter(type => getButtonTheme(theme, type, true) !== getButtonTheme(theme, type, false))

  expect(showsSelection('dawn')).toEqual([])
  expect(showsSelection('dusk')).toEqual([])
  expect(showsSelection('light')).toEqual(['secondary', 'tertiary'])
  expect(showsSelection('dark')).toEqual(['secondary', 'tertiary'])
})

test('colours, shadows and gradients are written as the page resolves them', () => {
  expect(getButtonTheme('dusk', 'tertiary', false).background.hover).toBe(
    'color-mix(in srgb, #FFFFFF, transparent 80%)',
  )
  expect(getButtonTheme('light', 'secondary', false).shadow.base).toBe(
    '0 -3px 10px 0 #ffffff inset, 0 1px 2px 0.5px #ffffff inset, ' +
      '0 0 1px 0.5px rgba(0, 0, 0, 0.15), 0 1.5px 5px 0 rgba(0, 0, 0, 0.10)',
  )
  expect(getButtonTheme('variable', 'radialRed', false).background.active).toBe(
    'radial-gradient(89.42% 89.42% at 50% 10.58%, ' +
      'var(--nvxsg-color-element-button-elliptical-record-active-Stop1) 0%, ' +
      'var(--nvxsg-color-element-button-elliptical-record-active-Stop2) 100%)',
  )
})

test('a newer theme is built once', () => {
  expect(getNewTheme('dark')).toBe(getNewTheme('dark'))
})
