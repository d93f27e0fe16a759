/*
 * Holds the tables of parameter constants against the effects themselves: every listed choice has
 * to be one that a real effect takes and gives back. The second test follows the lookup from an
 * effect's own constants to the common ones and on to failure.
 */
import { expect, test } from 'vitest'
import { effects } from '../../engine/effects'
import { openEffects } from '../model/project/testing/openEffects'
import { getEffectConstant } from './effectParameterConstants'

test.each(Object.values(effects))('the choices of %s are all that the engine knows', effectId => {
  const { project, editor } = openEffects()
  editor.addEffect(effectId)
  for (const name of editor.getEffectParameterNames(0)) {
    // Passing false makes a parameter without choices give undefined instead of throwing, so the
    // loop can skip it.
    const options = getEffectConstant(effectId, name, 'options', false)
    if (!options) continue
    // Steps lie between the choices: three choices make two steps.
    expect(options).toHaveLength(project.audioModel.getParameterValueStepCount(0, name) + 1)
    for (const { value } of options) {
      // Reading back the same text shows that the spelling is the engine's own.
      editor.setEffectParameterValue(0, name, value)
      expect(editor.getEffectParameterValue(0, name)).toBe(value)
    }
  }
})

test('a parameter has its own constants, else the common ones, else none', () => {
  const labels = (effectId: string) =>
    getEffectConstant(effectId, 'Mode', 'options').map(({ label }) => label)
  expect(labels(effects.deEsser)).toEqual(['Narrow', 'Normal', 'Broad'])
  expect(labels(effects.plosiveRemover)).toEqual(['Normal', 'Extreme'])
  // The plug-in isn't in the table by effect, so this comes from the common constants.
  expect(getEffectConstant('VSTEffect-Gate', 'Processing', 'snapToWholeNumbers')).toBe(true)
  expect(getEffectConstant(effects.fenraEQ, 'Frequency 4', 'snapToWholeNumbers')).toBe(true)
  expect(getEffectConstant(effects.fenraEQ, 'Gain 2', 'options', false)).toBeUndefined()
  expect(() => getEffectConstant(effects.fenraEQ, 'Gain 2', 'options')).toThrow(
    'No constant defined for MultiBandEqualizer, Gain 2, options',
  )
})
