import { expect, test } from 'vitest'
import { getEffectString } from './effectTexts'

const noiseRemover = 'VSTEffect-Accusonus ERA 4 Noise Remover'
const deClipper = 'VSTEffect-Accusonus ERA 4 De-Clipper'

test('an effect has its own texts, and the common ones for the rest', () => {
  expect(getEffectString(noiseRemover, 'Processing', 'tooltip')).toBe('Amount of Remove Noise processing')
  expect(getEffectString(deClipper, 'Output Gain', 'subLabel')).toBe('(Lower until signal improves)')
  expect(getEffectString(deClipper, 'Output Gain', 'label')).toBe('Output')
  expect(getEffectString('MultiBandEqualizer', 'Type 4', 'label')).toBe('Band 5')
})

test('only a required text may not be missing', () => {
  expect(getEffectString('VSTEffect-Mine', 'Warmth', 'tooltip', false)).toBeUndefined()
  expect(() => getEffectString('VSTEffect-Mine', 'Warmth', 'tooltip')).toThrow(
    'No string defined for VSTEffect-Mine, Warmth, tooltip',
  )
})
