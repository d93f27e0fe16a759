import { expect, test } from 'vitest'
import { type EffectTable, entryOf } from '../../engine/effects'
import { type EffectPreset, effectPresets } from './effectPresets'

// `npm run check` fails here when the compiler no longer refuses a table that lacks an effect.
test('a table has every effect, and takes any id', () => {
  const { VoiceLeveler, ...others } = effectPresets
  // @ts-expect-error the leveler is missing
  const incomplete: EffectTable<readonly EffectPreset[]> = others
  const ids = ['VoiceLeveler', 'VSTEffect-Gate', 'toString']
  expect(ids.map(id => entryOf(effectPresets, id))).toEqual([VoiceLeveler, null, null])
  expect(entryOf(incomplete, 'VoiceLeveler')).toBeNull()
})
