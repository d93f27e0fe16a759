/*
 * Checks how the user's presets and the choice of a default are stored, shared between open
 * projects and removed again. It also checks which preset is found when several effects use the
 * same id. A built-in effect stands for those with factory presets, and a plug-in for those
 * without any.
 */
import { expect, test } from 'vitest'
import { effects } from '../../engine/effects'
import { openEffects } from '../model/project/testing/openEffects'
import { effectPresets } from './effectPresets'

const plugin = 'VSTEffect-Gate'
const createPreset = (id: string) => ({ id, name: 'Mine', values: { Processing: '5' }, vstPath: '' })

// The plug-in has no factory presets, so its default is the empty string both before the user's
// preset exists and after it goes.
test.each([
  [effects.deEsser, effectPresets[effects.deEsser][0].id],
  [plugin, ''],
])('the default preset of %s is the user’s until that goes', (effectId, firstDefault) => {
  const { editor, openProject } = openEffects()
  const { presetEditor } = editor
  expect(presetEditor.getDefaultPresetId(effectId)).toBe(firstDefault)
  presetEditor.createUserPreset(effectId, createPreset('mine'))
  presetEditor.setDefaultPresetId(effectId, 'mine')
  // Projects share the presets, also those that are open at the same time.
  const other = openProject().editor.presetEditor
  expect(other.getDefaultPresetId(effectId)).toBe('mine')
  expect(other.getEffectPresets(effectId).at(-1)).toEqual(createPreset('mine'))
  // Removed through the other project's editor, yet the first one sees it at once, because each
  // call reads the store again.
  other.removeUserPreset(effectId, 'mine')
  expect(presetEditor.getDefaultPresetId(effectId)).toBe(firstDefault)
  expect(presetEditor.getEffectPresets(effectId, 'user-presets')).toEqual([])
})

test('an id that two effects share stands for each one’s own preset', () => {
  const { presetEditor } = openEffects().editor
  const { id } = effectPresets[effects.voiceEQ][1]
  const frequency = (effectId: string) =>
    presetEditor.getPresetParameterValue(effectId, id, 'Frequency 3')._unsafeUnwrap()
  expect([frequency(effects.voiceEQ), frequency(effects.fenraEQ)]).toEqual(['1910', '1550'])
  // The preset exists but leaves `Mode` alone, which is a success holding undefined. The plug-in
  // has no preset of this id, which is an error.
  expect(presetEditor.getPresetParameterValue(effects.voiceEQ, id, 'Mode')._unsafeUnwrap()).toBeUndefined()
  expect(presetEditor.getPresetParameterValue(plugin, id, 'Mode').isErr()).toBe(true)

  expect(presetEditor.findPresetById(id)._unsafeUnwrap().effectName).toBe(effects.voiceEQ)
  // Once the user has a preset of this id, it is found before the factory ones, whichever effect
  // it belongs to.
  presetEditor.createUserPreset(plugin, createPreset(id))
  expect(presetEditor.findPresetById(id)._unsafeUnwrap().effectName).toBe(plugin)
})
