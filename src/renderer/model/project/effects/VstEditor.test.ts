/*
 * Runs the effect editor against a project from `openEffects`, whose handles let a test set
 * plug-in states, report state changes and read the dialogs shown. A test typically edits the
 * chain through the editor, then checks the chain, the undo steps or whether the project is dirty.
 * Plug-in tests depend on order: a save takes the snapshot that later states are compared with,
 * and crash reports only reach the snapshots once the callbacks are registered. Loading a plug-in
 * is asynchronous, so most tests await it, while the last one deliberately acts during the load.
 */
import { expect, test, vi } from 'vitest'
import { effects, ObservedStatus, parameterStringValues } from '../../../../engine/effects'
import { effectPresets } from '../../../effects/effectPresets'
import { healthy, openEffects } from '../testing/openEffects'

test('every preset that comes with an effect can be set and reads the same', async () => {
  const { editor } = openEffects()
  for (const [effectId, presets] of Object.entries(effectPresets)) {
    expect(editor.addEffect(effectId)).toBe(true)
    const index = editor.getEffects().length - 1
    // `addEffect` without settings applies the default preset, which has to be the first in the
    // list here.
    expect(editor.getPresetIdForEffect(index)).toBe(presets[0].id)
    for (const { id, values } of presets) {
      await editor.setEffectPresets(index, effectId, id)
      expect(editor.getPresetIdForEffect(index)).toBe(id)
      const expected = { ...values }
      // The levelers know no "Normal Mode", only "Normal".
      const isLeveler = effectId === effects.voiceLeveler || effectId === effects.fenraVoiceLeveler
      if (isLeveler && values.Mode === parameterStringValues.normalMode) expected.Mode = 'Normal'
      expect(editor.getEffectParameterValues(index)).toMatchObject(expected)
    }
  }
})

test('an effect can be added with settings of its own', () => {
  const { editor } = openEffects()
  // Only Processing gets through: `applySettings` skips empty values, so Mode keeps its initial
  // text, and it skips names that the effect doesn't have.
  const settings = { parameters: { Processing: '7', Mode: '', 'No such thing': '1' }, presetId: 'mine' }
  editor.addEffect(effects.deEsser, settings)
  expect(editor.getEffectParameterValues(0)).toMatchObject({ Processing: '7', Mode: 'Normal Mode' })
  expect(editor.getPresetIdForEffect(0)).toBe('mine')
})

test('each change of the chain is one undo step', async () => {
  const { project, editor } = openEffects()
  const { deEsser, deClipper, reverbRemover } = effects
  for (const id of [deEsser, deClipper, reverbRemover]) editor.addEffect(id)
  // Without a `vstPath` the effect is not sandboxed, so the chain refuses a second copy.
  expect(editor.addEffect(deEsser)).toBe(false)

  editor.reorderEffects(2, 0)
  expect(editor.getEffects()).toEqual([reverbRemover, deEsser, deClipper])
  // The three values set inside this batch collapse into one step, so a single undo goes from 70
  // back to 40, not to 55.
  editor.startUpdate()
  for (const value of [41, 55, 70]) editor.setEffectParameterValue(0, 'Processing', value, false)
  editor.endUpdate(false)
  editor.removeAllEffects()
  expect(editor.getEffects()).toEqual([])

  // Removing all effects was one step although it calls `removeEffect` repeatedly, so one undo
  // brings back all three, with 70 still set.
  project.undo()
  expect(editor.getEffectParameterValue(0, 'Processing')).toBe('70')
  editor.resetParameter(0, reverbRemover, 'Processing')
  expect(editor.getEffectParameterValue(0, 'Processing')).toBe('40')
  // The first undo takes back the reset (40 to 70), the second the whole batch (70 to 40). The
  // third, below, takes back the reordering.
  project.undo()
  project.undo()
  expect(editor.getEffectParameterValue(0, 'Processing')).toBe('40')
  project.undo()
  expect(editor.getEffects()).toEqual([deEsser, deClipper, reverbRemover])
})

test('a plug-in from a file can repeat, and takes the place of another with its own default preset', async () => {
  const { project, editor } = openEffects(['/vst/Gate.vst3', '/vst/Echo.vst3'])
  const preset = { id: 'mine', name: 'Mine', values: {}, vstPath: '/vst/Gate.vst3', vst3MemoryString: 'soft' }
  editor.presetEditor.createUserPreset('VSTEffect-Gate', preset)
  editor.presetEditor.setDefaultPresetId('VSTEffect-Gate', 'mine')
  expect(await editor.registerCustomEffect('/vst/Gate.vst3')).toBe(true)
  for (let copy = 0; copy < 3; copy++) await editor.registerCustomEffect('/vst/Echo.vst3')
  // Leaves three copies of Echo, while Gate stays among the recent plug-ins, where the next call
  // finds it.
  editor.removeEffect(0)

  // "Gate" is not a preset id, so the preset lookup fails and the id is tried as a recent
  // plug-in's. That one is loaded and put at place 1, and `addEffect` gives it its default preset,
  // "mine".
  await editor.setEffectPresets(1, 'VSTEffect-Echo', 'Gate')
  expect(editor.getEffects()).toEqual(['VSTEffect-Echo', 'VSTEffect-Gate', 'VSTEffect-Echo'])
  expect(editor.getVST3MemoryString(1)).toBe('soft')
  expect(editor.getPresetIdForEffect(1)).toBe('mine')
  // Adding, removing the old effect and moving the new one share one outer update, so one undo
  // reverts them all.
  project.undo()
  expect(editor.getEffects()).toEqual(['VSTEffect-Echo', 'VSTEffect-Echo', 'VSTEffect-Echo'])
})

test('a file that is no plug-in changes nothing and says why', async () => {
  const { editor, dialogs, project } = openEffects()
  dialogs.answerNext('OK')
  editor.addEffect(effects.deEsser)
  const steps = project.audioModel.undoCount
  // The file is tried before any batch is opened, so a failure leaves the chain, the undo stack
  // and the recent list untouched.
  expect(await editor.registerCustomEffect('/vst/Notes.txt', '', 0)).toBe(false)
  expect(dialogs.shown).toMatchObject([{ message: 'No plug-in in /vst/Notes.txt' }])
  expect(editor.getEffects()).toEqual([effects.deEsser])
  expect(project.audioModel.undoCount).toBe(steps)
  expect(editor.getRecentEffects()).toEqual([])
})

test('a change in a plug-in’s own window makes the project dirty until it is saved', async () => {
  const { project, editor, states, report } = openEffects(['/vst/Gate.vst3'])
  await editor.registerCustomEffect('/vst/Gate.vst3')
  editor.setVST3MemoryString(0, 'first')
  editor.pluginStates.registerVSTStateChangedCallbacks()
  project.updateSavedTimeStamp()
  expect(project.isDirty()).toBe(false)

  // Only the revision number differs from the snapshot here; the plug-in's state string is still
  // "first".
  states[0] = { ...healthy, revisionNumber: 1 }
  expect(project.isDirty()).toBe(true)
  project.updateSavedTimeStamp()
  expect(project.isDirty()).toBe(false)

  // Goes past the editor, so no project edit is recorded. The revision is unchanged too, and only
  // comparing the state strings reveals the change.
  project.audioModel.setVST3MemoryString(0, 'turned up')
  expect(project.isDirty()).toBe(true)
  project.updateSavedTimeStamp()

  const callback = vi.fn()
  project.addCallback(callback)
  // No effect is at place 5, so this report is dropped with a warning and doesn't reach the
  // callback.
  report(5, { ...healthy, revisionNumber: 9 })
  // Revision 1 matches the snapshot of the last save, so listeners are called but the time stamp
  // stays. Revision 2 below differs and moves it.
  report(0, { ...healthy, revisionNumber: 1 })
  expect(project.isDirty()).toBe(false)
  expect(callback).toHaveBeenCalledTimes(1)
  report(0, { ...healthy, revisionNumber: 2 })
  expect(project.isDirty()).toBe(true)
})

// The last column tells whether a save, and so a snapshot, exists. Without one, `reloadEffect`
// falls back to the state string that the engine holds now.
test.each([
  ['crashed before it was ever saved', ObservedStatus.OfflineCrashed, false],
  ['crashed after a save', ObservedStatus.OfflineCrashed, true],
  ['missing', ObservedStatus.OfflineMissing, true],
])(
  'a plug-in that is %s keeps its latest settings, its preset and its switch when it is brought back',
  async (_, observedStatus, isSaved) => {
    const { project, editor, report } = openEffects(['/vst/Gate.vst3', '/moved/Gate.vst3'])
    editor.pluginStates.registerVSTStateChangedCallbacks()
    await editor.registerCustomEffect('/vst/Gate.vst3')
    editor.setVST3MemoryString(0, 'earlier')
    if (isSaved) project.updateSavedTimeStamp()
    editor.setVST3MemoryString(0, 'latest')
    editor.setPresetIdForEffect(0, 'mine')
    editor.setEffectEnabled(0, false)
    // With a snapshot, this report replaces its last healthy state "earlier" by "latest".
    // Otherwise the reload would go back to the last save.
    report(0, { ...healthy, observedStatus })
    if (observedStatus === ObservedStatus.OfflineCrashed) editor.reloadEffect(0)
    else await editor.registerCustomEffect('/moved/Gate.vst3', '', 0)
    expect([editor.getEffects().length, editor.getVST3MemoryString(0)]).toEqual([1, 'latest'])
    expect([editor.getPresetIdForEffect(0), editor.isEffectEnabled(0)]).toEqual(['mine', false])
  },
)

// The values after the path are the setup expected afterwards: state string, preset id and whether
// the effect is enabled.
test.each([
  [
    'the same plug-in under another name comes back as it was set',
    '/moved/Gate 2.vst3',
    'Gate soft',
    'mine',
    false,
  ],
  ['another plug-in gets nothing of what it wouldn’t know', '/vst/Echo.vst3', '', '', true],
])('for one that is missing, %s', async (_, path, ...setup) => {
  const { editor, report } = openEffects(['/vst/Gate.vst3', path])
  editor.pluginStates.registerVSTStateChangedCallbacks()
  await editor.registerCustomEffect('/vst/Gate.vst3')
  editor.addEffect(effects.deEsser)
  editor.setVST3MemoryString(0, 'Gate soft')
  editor.setPresetIdForEffect(0, 'mine')
  editor.setEffectEnabled(0, false)
  report(0, { ...healthy, observedStatus: ObservedStatus.OfflineMissing })
  // The id comes from the file name and differs from "Gate" in both cases, so `takesVSTState`
  // decides whether the old setup is restored.
  await editor.registerCustomEffect(path, '', 0)
  expect(editor.getEffects()).toEqual([expect.stringMatching(/ 2$|Echo$/), effects.deEsser])
  expect([editor.getVST3MemoryString(0), editor.getPresetIdForEffect(0), editor.isEffectEnabled(0)]).toEqual(
    setup,
  )
})

test('a crashed plug-in comes back as it last ran well, wherever it was moved', async () => {
  const { project, editor, states } = openEffects(['/vst/Gate.vst3', '/vst/Echo.vst3'])
  await editor.registerCustomEffect('/vst/Gate.vst3')
  await editor.registerCustomEffect('/vst/Echo.vst3')
  editor.setVST3MemoryString(0, 'gate')
  editor.setVST3MemoryString(1, 'echo')
  project.updateSavedTimeStamp()
  // The snapshots move along with the chain. If they stayed behind, Echo at place 0 would meet
  // Gate's snapshot, whose effect id doesn't match, and its healthy state would be lost.
  editor.reorderEffects(1, 0)

  states[0] = { ...healthy, observedStatus: ObservedStatus.OfflineCrashed }
  project.audioModel.setVST3MemoryString(0, 'broken')
  // Saving while the plug-in is crashed must not take "broken" for healthy: the snapshot gets an
  // empty saved state and carries "echo" over as the last healthy one.
  project.updateSavedTimeStamp()
  expect(project.isDirty()).toBe(false)
  editor.reloadEffect(0)
  expect(editor.getEffects()).toEqual(['VSTEffect-Echo', 'VSTEffect-Gate'])
  expect([0, 1].map(index => editor.getVST3MemoryString(index))).toEqual(['echo', 'gate'])
})

test('a window that can’t open is told of only to who asks for it', async () => {
  const { editor, dialogs } = openEffects(['/vst/Gate.vst3'])
  // Adding the plug-in tries to open its window as well, but that failure is only logged. Just the
  // explicit toggle below may show a dialog.
  await editor.registerCustomEffect('/vst/Gate.vst3')
  dialogs.answerNext('OK')
  await editor.toggleGUIShown(0)
  expect(dialogs.shown).toMatchObject([{ message: `The plug-in "Gate" can't be shown. It has no window.` }])
})

test('a plug-in that loads slowly takes no other effect’s place, and none in a closed project', async () => {
  const { editor, project, dialogs } = openEffects(['/vst/Gate.vst3'])
  for (const id of [effects.deEsser, effects.deClipper]) editor.addEffect(id)
  // Not awaited, so that the chain can change during the load. Once De-esser is gone, place 0
  // holds another effect than the one noted at the start, and the plug-in is added at the end
  // instead.
  const replacing = editor.registerCustomEffect('/vst/Gate.vst3', '', 0)
  editor.removeEffect(0)
  await replacing
  expect(editor.getEffects()).toEqual([effects.deClipper, 'VSTEffect-Gate'])

  // The project closes before the load ends, so the result is false, with nothing added and no
  // error shown.
  const adding = editor.registerCustomEffect('/vst/Gate.vst3')
  project.dispose()
  expect([await adding, dialogs.shown]).toEqual([false, []])
})
