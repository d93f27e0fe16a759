import { expect, onTestFinished, test } from 'vitest'
import { dialogSlot, onCloseInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { askForPresetName, getPresetOptions, getPresetTitle } from './presetChoices'

const lists = {
  factoryPresets: [{ id: 'factory', label: 'Plain' }],
  userPresets: [{ id: 'user', label: 'Mine' }],
  otherPresets: [{ id: 'other', label: 'Reverb' }],
}

test.each([
  ['factory', true, 'Plain', ['delete']],
  ['user', true, 'Mine', []],
  ['other', true, 'Reverb', ['delete']],
  ['gone', true, 'Default', []],
  ['', true, 'Default', ['setDefault', 'delete']],
  ['', false, 'Empty', ['setDefault', 'delete']],
])('with "%s" selected (an effect: %s)', (selectedPresetId, hasSelectedEffect, title, disabled) => {
  const choices = { ...lists, selectedPresetId, hasSelectedEffect }
  expect(getPresetTitle(choices)).toBe(title)
  expect(getPresetOptions(choices).flatMap(option => (option.disabled ? option.id : []))).toEqual(disabled)
})

test('a name that is taken is asked for again until its preset may be replaced', async () => {
  const { dialogs, dispose } = installNodeTestShim()
  onTestFinished(dispose)
  const answer = askForPresetName(lists.userPresets)
  for (const button of ['Cancel', 'OK']) {
    await expect.poll(() => dialogSlot.getState().show).toBe(true)
    dialogs.answerNext(button)
    onCloseInputDialog('Mine', false)
  }
  expect(await answer).toEqual({ name: 'Mine', overwriteId: 'user' })
})
