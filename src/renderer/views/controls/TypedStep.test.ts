import { expect, test } from 'vitest'
import { effects } from '../../../engine/effects'
import { openEffects } from '../../model/project/testing/openEffects'
import { TypedStep } from './TypedStep'

test('each number that is typed is one undo step, and never part of another', () => {
  const { project, editor } = openEffects()
  const step = new TypedStep()
  const type = (...values: number[]) => {
    for (const value of values) {
      step.change(project, addToUndoStack =>
        editor.setEffectParameterValue(0, 'Processing', value, addToUndoStack),
      )
    }
    step.end()
  }
  const undo = () => {
    project.undo()
    return editor.getEffects().length && editor.getEffectParameterValue(0, 'Processing')
  }
  editor.addEffect(effects.deEsser)
  type(40, 7, 70)
  type(5, 50)
  expect([undo(), undo(), undo()]).toEqual(['70', '40', 0])
})
