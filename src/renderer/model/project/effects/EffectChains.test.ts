import { expect, test } from 'vitest'
import { effects } from '../../../../engine/effects'
import { StaticSettings } from '../../../foundation/system/persistentStore'
import { openEffects } from '../testing/openEffects'

const { deEsser, dfnNoiseRemoval, deClipper } = effects

test('a saved chain brings its effects to another project, as one undo step', async () => {
  const { editor, openProject } = openEffects(['/vst/Gate.vst3'])
  editor.addEffect(deEsser)
  await editor.registerCustomEffect('/vst/Gate.vst3')
  editor.setVST3MemoryString(1, 'soft')
  editor.setEffectEnabled(0, false)
  editor.setEffectParameterValue(0, 'Processing', 12)
  const id = editor.effectChains.saveCurrentValuesAsEffectChain('Studio')

  const other = openProject()
  other.editor.addEffect(deClipper)
  await other.editor.effectChains.setCurrentValuesFromEffectChain(id)
  expect(other.editor.getEffects()).toEqual([deEsser, 'VSTEffect-Gate'])
  expect(other.editor.getEffectParameterValue(0, 'Processing')).toBe('12')
  expect(other.editor.isEffectEnabled(0)).toBe(false)
  expect(other.editor.getVST3MemoryString(1)).toBe('soft')
  other.project.undo()
  expect(other.editor.getEffects()).toEqual([deClipper])

  other.project.redo()
  const { effectChains } = other.editor
  expect(effectChains.saveCurrentValuesAsEffectChain('Studio')).toBe(id)
  expect(effectChains.getEffectChainNamesAndIds()).toEqual([{ id, name: 'Studio' }])
})

test('a chain counts as modified when it sounds different', () => {
  const { editor } = openEffects()
  editor.addEffect(deEsser)
  const id = editor.effectChains.saveCurrentValuesAsEffectChain('Clear')
  const isModified = () => editor.effectChains.effectChainIsModified(id)
  editor.setEffectEnabled(0, false)
  editor.setEffectParameterValue(0, 'Processing', '40.1')
  expect(isModified()).toBe(false)
  editor.setEffectParameterValue(0, 'Processing', '40.3')
  expect(isModified()).toBe(true)
  editor.setEffectParameterValue(0, 'Processing', '40')
  editor.addEffect(deClipper)
  expect(isModified()).toBe(true)
  editor.effectChains.deleteEffectChain(id)
  expect(isModified()).toBe(false)
})

test('what is no chain, plug-in or preset among the stored ones is passed over', () => {
  const { editor, createStore } = openEffects()
  const chain = { name: 'Voice', effects: [{ name: deEsser }, null] }
  const damaged = { nothing: null, number: 5, chain: { name: 'Broken' } }
  for (const [id, value] of Object.entries({ ...damaged, voice: chain }))
    createStore(StaticSettings.vstEffectChainStoreFileName).set(id, value)
  createStore(StaticSettings.recentEffectsStoreFileName).set('recentEffects', { recentEffects: [null] })
  createStore(StaticSettings.vstPresetsStoreFileName).set(deEsser, null)
  expect(editor.effectChains.getEffectChainNamesAndIds()).toEqual([{ id: 'voice', name: 'Voice' }])
  expect(editor.recentEffectsManager.getRecentEffects()).toEqual([])
  expect(editor.presetEditor.getEffectPresets(deEsser, 'user-presets')).toEqual([])
  expect(editor.presetEditor.findPresetById('lost').isErr()).toBe(true)
})

test('chains of older versions are brought up to date when they are used', async () => {
  const { editor, createStore } = openEffects()
  const store = createStore(StaticSettings.vstEffectChainStoreFileName)
  const gone = { name: 'VSTEffect-NVBrusfri', parameters: {}, presetId: '' }
  const denoise = { name: dfnNoiseRemoval, parameters: { Amount: '30', Bypass: 'on' }, presetId: 'lost' }
  const deEss = { name: deEsser, parameters: { Processing: '50', 'On/Off': 'Off' }, presetId: '' }
  store.set('old', { name: 'Old', effects: [gone, denoise, deEss] })
  store.set('older', { name: 'Older', effects: [gone] })

  await editor.effectChains.setCurrentValuesFromEffectChain('old')
  expect(editor.getEffects()).toEqual([dfnNoiseRemoval, deEsser])
  expect([0, 1].map(index => editor.isEffectEnabled(index))).toEqual([false, false])
  expect(editor.getEffectParameterValues(0)).toEqual({ Amount: '30', Bypass: 'off' })
  expect(editor.getEffectParameterValue(1, 'On/Off')).toBe('On')
  expect(editor.getPresetIdForEffect(0)).toBe(editor.presetEditor.getDefaultPresetId(dfnNoiseRemoval))

  await editor.effectChains.setCurrentValuesFromEffectChain('older')
  expect(editor.getEffects()).toHaveLength(2)
  expect(store.has('older')).toBe(false)
})

test('a plug-in whose file is gone keeps its place, and no other effect gets its values', async () => {
  const files = ['/vst/Gate.vst3']
  const { editor, dialogs } = openEffects(files)
  await editor.registerCustomEffect('/vst/Gate.vst3')
  await editor.registerCustomEffect('/vst/Gate.vst3')
  editor.addEffect(deEsser)
  editor.setVST3MemoryString(0, 'first')
  editor.setVST3MemoryString(1, 'second')
  const id = editor.effectChains.saveCurrentValuesAsEffectChain('Gates')

  files.length = 0
  dialogs.answerNext('OK')
  await editor.effectChains.setCurrentValuesFromEffectChain(id)
  expect(editor.getEffects()).toEqual(['VSTEffect-Gate', 'VSTEffect-Gate', deEsser])
  expect([0, 1].map(index => editor.getVST3MemoryString(index))).toEqual(['first', 'second'])
  expect(editor.getEffectParameterValue(2, 'Processing')).toBe('40')
})

test('a chain that is chosen twice while its plug-in loads is there once', async () => {
  const { editor } = openEffects(['/vst/Gate.vst3'])
  await editor.registerCustomEffect('/vst/Gate.vst3')
  editor.addEffect(deEsser)
  const id = editor.effectChains.saveCurrentValuesAsEffectChain('Studio')
  await Promise.all([id, id].map(id => editor.effectChains.setCurrentValuesFromEffectChain(id)))
  expect(editor.getEffects()).toEqual(['VSTEffect-Gate', deEsser])
})

test('what is edited while a chain’s plug-in loads can be undone, also by itself', async () => {
  const { editor, project } = openEffects(['/vst/Gate.vst3'])
  await editor.registerCustomEffect('/vst/Gate.vst3')
  const id = editor.effectChains.saveCurrentValuesAsEffectChain('Studio')
  const choosing = editor.effectChains.setCurrentValuesFromEffectChain(id)
  editor.addEffect(deEsser)
  project.undo()
  editor.addEffect(deClipper)
  await choosing
  expect(editor.getEffects()).toEqual(['VSTEffect-Gate'])
  project.undo()
  expect(editor.getEffects()).toEqual(['VSTEffect-Gate', deClipper])
})
