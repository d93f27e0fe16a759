/*
 * Drives the picker's data and callbacks against an editor from openEffects, once for a built-in
 * effect and once for plug-ins. Each picker() call builds the choices afresh, because a returned
 * object keeps the flags of the moment it was made. The steps build on one another, so their order
 * matters.
 */
import { expect, test } from 'vitest'
import { effects } from '../../../../engine/effects'
import { openEffects } from '../../../model/project/testing/openEffects'
import { getPresetTitle } from '../../controls/presetChoices'
import { getEffectPresetChoices } from './effectPresetChoices'

test("a built-in effect's changed values are saved, made the default, replaced and deleted", async () => {
  const { editor: vstEditor } = openEffects()
  const effect = { vstEditor, index: 0, effectId: effects.voiceLeveler }
  const picker = () => getEffectPresetChoices(effect)
  const turn = (value: number) => vstEditor.setEffectParameterValue(0, 'Processing', value)
  const describe = () => [getPresetTitle(picker()), vstEditor.getEffectParameterValue(0, 'Processing')]
  vstEditor.addEffect(effect.effectId)

  // 40.1 is close enough to the preset's value to count as unchanged, while 70 is not.
  turn(40.1)
  expect(picker()).toMatchObject({ presetIsSet: true, disableSave: true })
  turn(70)
  expect(picker()).toMatchObject({ presetIsSet: false, disableSave: false })
  picker().savePresetCallback('Mine')
  picker().setPresetAsDefaultCallback()
  turn(75)
  // The second argument names the preset to replace. It was the default, and its successor has to
  // take over that place, as the effect added again below shows by starting with Mine and 75.
  picker().savePresetCallback('Mine', picker().selectedPresetId)
  expect(picker()).toMatchObject({ presetIsSet: true, userPresets: [{ label: 'Mine' }] })

  vstEditor.removeEffect(0)
  vstEditor.addEffect(effect.effectId)
  expect(describe()).toEqual(['Mine', '75'])

  // Deleting only moves the selection to the default preset. The value stays at 75, so the picker
  // names Default but reports it as not set.
  picker().deletePresetCallback()
  expect(describe()).toEqual(['Default', '75'])
  expect(picker()).toMatchObject({ presetIsSet: false, userPresets: [] })
})

test("a plug-in's preset holds its state, and a recent plug-in can take its place", async () => {
  const files = ['/plugins/Gate.vst3', '/plugins/Tube.vst3']
  const { editor: vstEditor } = openEffects(files)
  for (const file of files) await vstEditor.registerCustomEffect(file)
  const effect = { vstEditor, index: 0, effectId: 'VSTEffect-Gate' }
  const picker = () => getEffectPresetChoices(effect)

  vstEditor.setVST3MemoryString(0, 'tight')
  picker().savePresetCallback('Tight')
  expect(picker()).toMatchObject({ presetIsSet: true, disableSave: false })
  expect(getPresetTitle(getEffectPresetChoices(effect, true))).toBe('Empty')
  vstEditor.setVST3MemoryString(0, 'loose')
  expect(picker().presetIsSet).toBe(false)
  await picker().setPresetCallback(picker().userPresets[0].id)
  expect(vstEditor.getVST3MemoryString(0)).toBe('tight')

  // Choosing the other plug-in replaces the one at index 0 and leaves index 1 alone, hence Tube
  // twice.
  await picker().setPresetCallback(picker().otherPresets!.find(({ label }) => label === 'Tube')!.id)
  expect(vstEditor.getEffects()).toEqual(['VSTEffect-Tube', 'VSTEffect-Tube'])
})
