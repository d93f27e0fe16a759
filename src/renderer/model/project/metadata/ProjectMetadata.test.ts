import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Settings } from '../../../foundation/settings/Settings'
import { installNodeTestShim } from '../../../foundation/testing/nodeTestShim'
import { connectProject } from '../../../stores/connectProject'
import { openSpeechProject } from '../testing/openSpeechProject'
import { kvbMetadataKeys } from './MetadataModel'

let shim: ReturnType<typeof installNodeTestShim>

beforeEach(() => {
  shim = installNodeTestShim()
})

afterEach(() => {
  shim.dispose()
  vi.restoreAllMocks()
})

test('paths are stored relative to the project, and follow it to another folder', () => {
  const { project } = openSpeechProject('')
  const { metadata, metadataModel } = project
  project.setOutputDirectory('/talks/First')
  metadata.setMeta('kvbPayloadPath', '/talks/First/Project Data/payload.json')
  expect(metadataModel.getMetadata('kvbPayloadPath')).toBe(join('Project Data', 'payload.json'))
  project.setOutputDirectory('/talks/Second')
  expect(metadata.getMeta('kvbPayloadPath')).toBe('/talks/Second/Project Data/payload.json')
})

test('a path from a file somebody else made leads to no other file', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { project } = openSpeechProject('')
  const { metadata, metadataModel } = project
  metadata.setMeta('kvbEditListPath', '/recordings/editList.json')
  expect(metadata.getMeta('kvbEditListPath')).toBe('/recordings/editList.json')
  project.setOutputDirectory('/talks/First')
  expect(metadata.getMeta('kvbEditListPath')).toBe('/recordings/editList.json')
  for (const path of [
    '/etc/passwd',
    '../Second/Second.verbolo',
    '/talks/First',
    '/talks/First Class/a.json',
  ]) {
    metadataModel.setMetadata('kvbEditListPath', path)
    expect(metadata.getMeta('kvbEditListPath'), path).toBe('')
    expect(metadata.continuousEditing()).toBe(false)
  }
  metadata.setMeta('kvbEditListPath', 'new project')
  expect(metadata.getMeta('kvbEditListPath')).toBe('new project')
  expect(metadata.continuousEditing()).toBe(true)
})

test('continuous editing gets its files in the project’s folder', async () => {
  const { project } = openSpeechProject('')
  const folder = join(shim.folder, 'Talk')
  project.setOutputDirectory(folder)
  project.metadata.setMeta('kvbOriginalName', 'Clip 01')
  await project.metadata.initContinuousEditing()
  expect(project.metadata.getMeta('kvbExportAudioPath')).toBe(
    join(folder, 'Project Data', 'Clip 01 - Verbolo.wav'),
  )
  expect(kvbMetadataKeys).toHaveLength(10)
  project.metadataModel.removeKVBMetadata()
  expect(project.metadata.continuousEditing()).toBe(false)
})

test('only new values mark the project, once for several', () => {
  const { project } = openSpeechProject('')
  const updates: boolean[] = []
  project.addCallback((_project, updateRenderingData) => updates.push(updateRenderingData))
  project.metadata.addMeta({ width: '1', height: '2', kvbCaptions: '' })
  project.metadata.setMeta('width', '1')
  expect(updates).toEqual([false])
})

test.each([
  ['es-MX', 'es'],
  ['de', 'de'],
  ['tlh', 'tlh'],
])('the transcription language "%s" makes "%s" the project’s', (code, language) => {
  const { transcriptionLanguageCode, projectLanguage } = Settings
  Settings.transcriptionLanguageCode = code
  const { project } = openSpeechProject('')
  expect(project.metadata.getProjectLanguage()).toBe(language)
  // Projects that nobody sees are made all the time.
  expect(Settings.projectLanguage).toBe(projectLanguage)

  Settings.transcriptionLanguageCode = transcriptionLanguageCode
  expect(project.metadata.getDefaultProjectLanguage()).toBe(language)
  connectProject(project)
  project.metadata.setProjectLanguage('fr')
  expect(Settings.projectLanguage).toBe('fr')
  project.undo()
  expect([project.metadata.getProjectLanguage(), Settings.projectLanguage]).toEqual([language, language])
  project.redo()
  expect(Settings.projectLanguage).toBe('fr')
  Settings.projectLanguage = projectLanguage
})
