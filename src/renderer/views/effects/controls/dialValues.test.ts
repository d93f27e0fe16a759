import { expect, test } from 'vitest'
import { effects } from '../../../../engine/effects'
import { openEffects } from '../../../model/project/testing/openEffects'
import { getDraggedValue, getParameterRange, getProcessingScale, writeShownValue } from './dialValues'

test.each([
  [50, true, 90],
  [100, true, 100],
  [-70, true, 0],
  [0.4, true, 40],
  [0.5, false, 40.5],
])('%d pixels up from 40, snapping %s, give %d', (pixels, snapToWholeNumbers, value) => {
  expect(getDraggedValue(40, pixels, { min: 0, max: 100, snapToWholeNumbers })).toBe(value)
})

test("a band's dial writes the gain that is heard as it shows, and never to another effect", () => {
  const { editor: vstEditor } = openEffects()
  vstEditor.addEffect(effects.voiceEQ)
  vstEditor.addEffect(effects.fenraEQ)
  const effect = { vstEditor, index: 0, effectId: effects.voiceEQ }
  const write = (shown: number, processing: string) => {
    writeShownValue(effect, 'Gain 2', shown, getProcessingScale(effect, processing))
    return vstEditor.getEffectParameterValue(0, 'Gain 2')
  }
  expect(getParameterRange(effect, 'Gain 2')).toEqual({ min: -24, max: 24 })
  expect([write(20, '50'), write(2, '50'), write(1, '0')]).toEqual(['24', '4', '4'])

  vstEditor.removeEffect(0)
  expect(write(2, '50')).toBe('-3.3')
})
