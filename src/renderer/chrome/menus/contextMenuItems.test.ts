/*
 * Checks which entries the transcript's context menu offers for a selection, and that a chosen
 * command is sent with the place where the menu was opened. The lists are compared as one line of
 * text, so order and separators count too.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { setCommandStatesOrEnabledToState } from '../../foundation/commands/commandStates'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { createTranscriptContextMenuItems } from './contextMenuItems'

const shim = installNodeTestShim()
afterAll(() => shim.dispose())
beforeEach(() => {
  channelFeatures.customPronunciations = true
  // The lists below rely on these states: Insert Silence After appears in the first one, Insert
  // Silence Before in neither.
  setCommandStatesOrEnabledToState(
    ['insertSilenceBefore', false],
    ['insertSilenceAfter', true],
    ['ignoreFillerWord', false],
    ['alwaysIgnoreFillerWord', false],
  )
})

/**
 * A dash stands for an item without a label, so two in a row are two such items.
 */
const listItems = (...selection: Parameters<typeof createTranscriptContextMenuItems>) =>
  createTranscriptContextMenuItems(...selection)
    .map(({ label = '-' }) => label)
    .join(' ')

test('one word that can be heard', () => {
  expect(listItems(true, false, true, 'document')).toBe(
    '- Split Scene at Playhead - Add to Pronunciation Dictionary - Edit Transcription Timing - Transcribe Selection' +
      ' - Export Selection… Export Selection as Script… - Silence Delete - - Insert Silence After -',
  )
})

test('several words, some of them silenced, with a suggestion', () => {
  // With both insertions off their entries vanish, and the enabled ignoreFillerWord brings Ignore
  // Suggestion.
  setCommandStatesOrEnabledToState(['insertSilenceAfter', false], ['ignoreFillerWord', true])
  expect(listItems(true, true, false, 'document')).toBe(
    '- Split Scene at Playhead - Transcribe Selection - Export Selection… Export Selection as Script…' +
      ' - Silence Unsilence Delete - - Ignore Suggestion',
  )
})

test('a command learns where its menu was opened', () => {
  setCommandStatesOrEnabledToState(['silenceSelection', true])
  const items = createTranscriptContextMenuItems(true, false, true, 'waveform')
  // Were the item missing, nothing would be sent and the expectation below would fail.
  items.find(({ id }) => id === 'silenceSelection')?.click?.()
  expect(shim.messenger.sent).toContainEqual(['silenceSelection', 'waveform'])
})
