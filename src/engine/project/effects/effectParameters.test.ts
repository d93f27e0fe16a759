import { expect, test } from 'vitest'
import { effectParameters, effects } from '../../effects'
import { openTestProject } from '../../testing/openTestProject'
import { parametersOf } from './effectParameters'

const all = Object.values(effects).flatMap(id =>
  parametersOf(id).map(parameter => ({ name: `${id}: ${parameter.name}`, parameter })),
)

test('every parameter keeps its value through its text', () => {
  for (const { name, parameter } of all) {
    const steps = parameter.stepCount || 1000
    for (let step = 0; step <= steps; step++) {
      const value = parameter.fromText(parameter.toText(step / steps))
      expect(Math.abs(value! - step / steps), name).toBeLessThan(0.002)
    }
  }
})

test('every parameter name belongs to an effect', () => {
  const names = new Set(all.map(({ parameter }) => parameter.name))
  expect([...names].sort()).toEqual(Object.values(effectParameters).sort())
})

test.each([
  [effects.fenraEQ, 'Frequency 3', '1550', '1550'],
  [effects.fenraEQ, 'Frequency 3', '11500', '11500'],
  [effects.voiceEQ, 'Gain 1', '-4.33', '-4.33'],
  [effects.voiceEQ, 'Q 4', '0.71', '0.71'],
  [effects.voiceEQ, 'Type 0', 'Low Shelf', 'Low Shelf'],
  [effects.deEsser, 'Mode', 'Broad Mode', 'Broad Mode'],
  [effects.fenraVoiceLeveler, 'Mode', 'Normal Mode', 'Normal'],
  [effects.deClipper, 'Output Gain', '-16', '-16'],
  [effects.dfnNoiseRemoval, 'Amount', '500', '100'],
  [effects.dfnNoiseRemoval, 'Bypass', 'On', 'on'],
  [effects.reverbRemover, 'Frequency focus', 'nonsense', 'All-freq. focus'],
])('%s takes %s "%s"', (id, name, text, shown) => {
  const { project } = openTestProject()
  project.addEffect(id, false)
  project.setEffectParameterValue(0, name, project.convertStringToNormalizedValue(0, name, text))
  expect(project.convertNormalizedToStringValue(0, name, project.getEffectParameterValue(0, name))).toBe(
    shown,
  )
})

test('the chain is edited in steps that can be undone', () => {
  const { project } = openTestProject()
  project.addEffect(effects.deEsser, false)
  project.addEffect(effects.voiceEQ, false)
  project.addEffect('VSTEffect-Gate', true)
  project.addEffect('VSTEffect-Gate', true)
  project.reorderEffect(0, 2)
  project.enableEffect(2, false)
  expect(project.getEffects()).toEqual([effects.voiceEQ, 'VSTEffect-Gate', effects.deEsser, 'VSTEffect-Gate'])
  expect(() => project.addEffect(effects.voiceEQ, false)).toThrow('in the chain already')
  expect(() => project.removeEffect(4)).toThrow('no effect 4')
  expect(project.getEffectParameterValue(1, 'On/Off')).toBeNaN()
  expect(project.getVSTCurrentState(1)).toMatchObject({ observedStatus: 2, reportedStatus: 0 })
  project.undo()
  project.undo()
  expect([project.getEffects()[0], project.isEffectEnabled(0)]).toEqual([effects.deEsser, true])
})
