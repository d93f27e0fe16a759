import { beforeEach, expect, test } from 'vitest'
import { Settings } from '../../../foundation/settings/Settings'
import { installNodeTestShim } from '../../../foundation/testing/nodeTestShim'
import type { SourceProjectType } from './exportActions'
import { isSyncSettingsPresetSet } from './syncPresets'
import * as store from './useKelvistaExportStore'

const { getState, setState, getInitialState } = store.useKelvistaExportStore

beforeEach(() => {
  const shim = installNodeTestShim()
  const { kvbExportAction, exportDestinationDefault, captionExportType, defaultSyncSettingsPresetId } =
    Settings
  return () => {
    Object.assign(Settings, {
      kvbExportAction,
      exportDestinationDefault,
      captionExportType,
      defaultSyncSettingsPresetId,
    })
    setState(getInitialState(), true)
    shim.dispose()
  }
})

/** The chosen action has a star, and what is disabled stands in brackets. */
const describeActions = () =>
  getState()
    .availableActions.map(({ action, disabled }) => {
      const name = action === getState().exportAction ? `${action}*` : action
      return disabled ? `(${name})` : name
    })
    .join(' ')

test.each<[SourceProjectType, number, string, string, string]>([
  ['none', 21, 'send-to-media-bin* send-to-timeline', 'new', 'syncNoCaptions'],
  ['video', 21, '(edit-timeline*) edit-audio-media-only', 'originalProject', 'syncNoCaptions'],
  ['audio', 22, 'edit-timeline* edit-audio-media-only', 'originalProject', 'syncNoCaptions'],
  ['video', 22, 'edit-timeline* edit-media-only', 'originalProject', 'syncNoCaptions'],
  ['video', 23, 'send-to-media-bin* send-to-timeline', 'originalProject', 'syncDynamicCaptions'],
  ['linked', 0, '(edit-timeline*) (edit-media-only)', 'originalProject', 'syncNoCaptions'],
])('a project of the type %s is offered with version %i: %s', (type, major, ...expected) => {
  store.initialize(type, major)
  expect([describeActions(), getState().destination, getState().captionsType]).toEqual(expected)
})

test('choices are remembered for their kind of project, and the earlier ones can be brought back', () => {
  store.initialize('linked', 25)
  store.updateEditLockedTracks(true)
  const forSyncs = store.getCurrentState()
  const restore = store.initialize('video', 22)
  store.updateDestination('new')
  store.updateAction('edit-media-only')
  store.updateCaptioning('syncDefaultCaptions')
  expect(describeActions()).toBe('(edit-timeline) edit-media-only*')
  expect(store.getChosenOptions()).toMatchObject({
    destinationProject: 'new',
    captionsType: 'syncDefaultCaptions',
  })
  restore()
  expect(store.getCurrentState()).toEqual({ ...forSyncs, respectLockedTracks: false })

  store.initialize('video', 22)
  expect(describeActions()).toBe('(edit-timeline) edit-media-only*')
  store.initialize('none', 25)
  expect(store.getChosenOptions()).toMatchObject({
    action: 'send-to-media-bin',
    captionsType: 'syncNoCaptions',
  })
})

test('a saved preset can be the default until it is deleted', () => {
  store.initialize('linked', 25)
  store.updateSyncMagicMerge(false)
  store.savePreset('Mine')
  const { syncPresets: presets, selectedPresetId: id } = getState()
  presets!.setDefaultPresetId(id)
  store.updateSyncMagicMerge(true)
  expect(isSyncSettingsPresetSet(presets!, id, getState())).toBe(false)
  store.initialize('linked', 25)
  expect(getState()).toMatchObject({ selectedPresetId: id, syncMagicMerge: false })
  store.deletePreset()
  expect(getState()).toMatchObject({ selectedPresetId: 'default-preset', syncMagicMerge: false })
  expect(Settings.defaultSyncSettingsPresetId).toBe('default-preset')
})
