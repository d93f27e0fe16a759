/*
 * Runs the functions behind the chain menu against an editor from openEffects, with the dialogs
 * answered by the test. The first test is one story whose steps depend on each other, and it reads
 * the enabled entries along the way. The second carries a marked chain over into newly opened
 * projects.
 */
import { expect, test } from 'vitest'
import { effects } from '../../../engine/effects'
import { dialogSlot, onCloseInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { openEffects } from '../../model/project/testing/openEffects'
import { chooseChainOption, forgetModifiedChain, getChainOptions, takeOverChain } from './effectChainMenu'

test('a chain is saved, replaced, chosen and deleted, and is marked while the effects sound like it', async () => {
  const { editor, dialogs } = openEffects()
  /** What can be chosen, each by its first word. */
  const readMenu = () => {
    // The mark is dropped only by a call like this one, so without it a changed effect would still
    // show its tick.
    forgetModifiedChain(editor)
    const enabled = getChainOptions(editor).filter(({ disabled }) => !disabled)
    return enabled.map(({ label, isSelected }) => label.split(' ')[0] + (isSelected ? '✓' : '')).join(' ')
  }
  const choose = (word: string) =>
    chooseChainOption(editor, getChainOptions(editor).find(({ label }) => label.startsWith(word))!.id)
  const save = async (name: string) => {
    // Not awaited yet: the choice can't finish before the name dialog is open and the lines below
    // have answered it.
    const saving = choose('Save')
    await expect.poll(() => dialogSlot.getState().show).toBe(true)
    onCloseInputDialog(name, false)
    await saving
  }
  expect(readMenu()).toBe('')

  editor.addEffect(effects.deEsser)
  await save('Radio')
  // Switching an effect off leaves the chain marked, whereas the changed value below takes the
  // mark away.
  editor.setEffectEnabled(0, false)
  expect(readMenu()).toBe('Radio✓ Save Delete Clear')
  editor.setEffectParameterValue(0, 'Processing', 90)
  expect(readMenu()).toBe('Radio Save Clear')

  // Names differ by case, so radio becomes a second chain. Saving Radio again meets a taken name
  // and needs the OK, and from then on Radio holds the value 90.
  await save('radio')
  dialogs.answerNext('OK')
  await save('Radio')
  expect(readMenu()).toBe('Radio✓ radio Save Delete Clear')

  await choose('Clear')
  expect(readMenu()).toBe('Radio radio')
  await choose('Radio')
  for (const [answer, menu] of [
    ['Cancel', 'Radio✓ radio Save Delete Clear'],
    ['OK', 'radio Save Clear'],
  ]) {
    dialogs.answerNext(answer)
    await choose('Delete')
    expect(readMenu()).toBe(menu)
  }
  expect(editor.getEffectParameterValue(0, 'Processing')).toBe('90')
})

test('a chain stays marked in the next project while its effects sound like it', () => {
  const { editor, openProject } = openEffects()
  editor.addEffect(effects.deEsser)
  const id = editor.effectChains.saveCurrentValuesAsEffectChain('Radio')
  editor.effectChains.currentEffectChain = id
  // 40 matches the saved chain and keeps its id, while 90 doesn't and clears the mark.
  for (const [value, marked] of [
    ['40', id],
    ['90', ''],
  ]) {
    const next = openProject().editor
    next.addEffect(effects.deEsser)
    next.setEffectParameterValue(0, 'Processing', value)
    takeOverChain(editor, next)
    expect(next.effectChains.currentEffectChain).toBe(marked)
  }
})
