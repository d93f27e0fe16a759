import { afterEach, beforeEach, expect, test } from 'vitest'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import {
  createFileExportPresetEditor,
  type FileExportPreset,
  isFileExportPresetSet,
} from './fileExportPresets'
import { getSettingsForFormat, getSettingsForPreset, toExportSettings, withOption } from './workingSettings'

const canvas = { width: 1280, height: 720 }
const wav = (bitResolution: string, sampleRate: number, channels: number) => ({
  format: 'wav',
  options: { bitResolution, sampleRate, channels },
})
const film = (dimensions: object) => ({
  format: 'mp4',
  options: { frameRate: 30, quality: 'medium', dimensions },
})

let shim: ReturnType<typeof installNodeTestShim>
beforeEach(() => {
  shim = installNodeTestShim()
  Settings.defaultFileExportPresetId = null
})
afterEach(() => shim.dispose())

test.each([
  [false, null, wav('16', 44_100, 2)],
  [false, 'high-resolution', wav('24', 96_000, 2)],
  [true, 'basic-mono', wav('16', 44_100, 1)],
  [true, null, film(canvas)],
  [false, 'default-video', wav('16', 44_100, 2)],
])('a project with pictures (%s) and the default %s starts with %j', (hasVisual, defaultId, expected) => {
  Settings.defaultFileExportPresetId = defaultId
  const presets = createFileExportPresetEditor(hasVisual)
  expect(toExportSettings(getSettingsForPreset(presets, presets.getDefaultPresetId(), canvas))).toEqual(
    expected,
  )
})

test.each([
  ['wav', canvas, wav('16', 48_000, 2)],
  ['mp4', canvas, film(canvas)],
  ['mp4', { width: 0, height: 0 }, film({ width: 1920, height: 1080 })],
  ['mp3', canvas, { format: 'mp3' }],
] as const)('switching to %s with the canvas %j', (format, size, expected) => {
  expect(toExportSettings(getSettingsForFormat(format, size))).toEqual(expected)
})

test('a preset of the user is there the next time, as the default until it is deleted', async () => {
  const first = createFileExportPresetEditor(false)
  const working = withOption(getSettingsForPreset(first, 'default-preset', canvas), 'channels', 'mono')
  expect(isFileExportPresetSet(first, 'default-preset', working)).toBe(false)
  expect(isFileExportPresetSet(first, 'basic-mono', working)).toBe(true)
  const oldId = first.savePreset({ label: 'Mine', format: 'mp3', settings: null })
  expect([first.setDefaultPresetId(oldId), first.setDefaultPresetId('unknown')]).toEqual([true, false])
  const { format, settings } = working
  const id = first.savePreset({ label: 'Mine', format, settings }, oldId)

  await expect.poll(() => createFileExportPresetEditor(false).getUserPresetIds()).toEqual([id])
  const next = createFileExportPresetEditor(false)
  expect(getSettingsForPreset(next, next.getDefaultPresetId(), canvas)).toEqual(working)

  next.deletePreset(id)
  next.deletePreset('basic-mono')
  expect(Settings.defaultFileExportPresetId).toBe('default-preset')
  expect(next.getPresetsForIds([id, 'basic-mono']).map(({ label }) => label)).toEqual(['Basic Mono'])
})

test.each([
  [{ format: 'wav', settings: { bitResolution: 'bit32', channels: 'mono' } }, wav('16', 44_100, 1)],
  [{ format: 'flac', settings: null }, wav('16', 44_100, 2)],
])('what a stored preset %j names and nobody knows gets its default', (details, expected) => {
  const presets = createFileExportPresetEditor(false)
  const id = presets.savePreset({ label: 'Odd', ...details } as FileExportPreset)
  expect(toExportSettings(getSettingsForPreset(presets, id, canvas))).toEqual(expected)
})
