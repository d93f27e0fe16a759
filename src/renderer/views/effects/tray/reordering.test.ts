import { expect, test } from 'vitest'
import { effects } from '../../../../engine/effects'
import { openTestEditor } from '../../../editor/testing/openTestEditor'
import { getState, toggleEffectBin } from '../../../editor/useProjectStore'
import { moveEffect } from './reordering'

const chain = [effects.deEsser, effects.voiceEQ, effects.deClipper, effects.voiceLeveler]

async function openChain() {
  const { vstEditor } = (await openTestEditor()).editor.project
  for (const effectId of chain) vstEditor.addEffect(effectId)
  return vstEditor
}

test('whatever moves where, the selected effect stays selected, and so do the library and nothing', async () => {
  await openChain()
  for (const selected of [-1, 0, 1, 2, 3, 4]) {
    for (const from of chain.keys()) {
      for (const to of chain.keys()) {
        if (getState().selectedEffectIndex !== selected) toggleEffectBin(selected)
        const { appliedEffects, selectedEffect } = getState()
        moveEffect(from, to)
        expect(getState().appliedEffects[to]).toBe(appliedEffects[from])
        expect(getState().selectedEffect).toBe(selectedEffect)
        if (!selectedEffect) expect(getState().selectedEffectIndex).toBe(selected)
      }
    }
  }
})

test('the selected place outlasts its effect, and closes when it is chosen again', async () => {
  const vstEditor = await openChain()
  toggleEffectBin(2)
  vstEditor.removeEffect(2)
  expect(getState().selectedEffect).toBe(effects.voiceLeveler)
  vstEditor.removeEffect(2)
  expect(getState()).toMatchObject({ selectedEffectIndex: 2, selectedEffect: null })
  toggleEffectBin(2)
  expect(getState().selectedEffectIndex).toBe(-1)
})

test('the library stays open when the chain is cleared, and gives way to what is added next', async () => {
  const vstEditor = await openChain()
  toggleEffectBin(2)
  vstEditor.removeAllEffects()
  expect(getState().selectedEffectIndex).toBe(0)
  vstEditor.addEffect(effects.deClipper)
  expect(getState().selectedEffect).toBe(effects.deClipper)
})
