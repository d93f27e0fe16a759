import { join } from 'node:path'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { connectProject } from '../../stores/connectProject'
import { units } from '../transcript/testing/speech'
import { makeVerboloProjectFromFenraProject } from './projectFactory'
import { openSpeechProject } from './testing/openSpeechProject'
import { openWorkspace } from './testing/openWorkspace'

describe('a batch of changes', () => {
  function openWords() {
    const opened = openSpeechProject('so 1 um 1 hello 1')
    const { project, find } = opened
    const callback = vi.fn()
    project.addCallback(callback)
    const replace = (text: string, newText: string) =>
      project.transcriptModel.replaceWordText(find(text), newText, project.editRate)
    return { ...opened, callback, replace }
  }

  test('is one undo step, also around others, and closes when a change throws', () => {
    const { project, show, callback, replace } = openWords()
    project.update(() => {
      project.update(() => replace('so', 'well'), false)
      replace('um', 'er')
    })
    expect(show()).toBe('well er hello')
    expect(callback.mock.calls).toEqual([
      [project, true],
      [project, true],
    ])
    const fail = () => {
      replace('hello', 'bye')
      throw new Error('no')
    }
    expect(() => project.update(fail)).toThrow('no')
    expect(callback).toHaveBeenCalledTimes(3)
    project.undo()
    expect(show()).toBe('well er hello')
    project.undo()
    expect(show()).toBe('so um hello')
    expect(project.canUndo).toBe(false)
    project.redo()
    expect(show()).toBe('well er hello')
  })

  test('that waits takes in all that happens meanwhile, gestures included', async () => {
    const { project, show, replace } = openWords()
    const { promise, resolve } = Promise.withResolvers<void>()
    const waiting = project.updateAsync(async () => {
      replace('so', 'well')
      await promise
      replace('hello', 'bye')
      return 'done'
    })
    project.startUpdate()
    project.update(() => replace('um', 'er'))
    project.endUpdate()
    expect(project.canUndo).toBe(false)
    resolve()
    expect(await waiting).toBe('done')
    expect(show()).toBe('well er bye')
    project.undo()
    expect(show()).toBe('so um hello')
    expect(project.canUndo).toBe(false)
  })

  test('ends with the change that waits longest, also after one on the audio model', async () => {
    const { project, show, replace } = openWords()
    const { promise, resolve } = Promise.withResolvers<void>()
    project.audioModel.startUpdate()
    const waiting = project.updateAsync(() => promise)
    project.audioModel.endUpdate()
    project.update(() => replace('so', 'well'))
    resolve()
    await waiting
    project.undo()
    expect(show()).toBe('so um hello')
  })

  test('can be opened and closed on the audio model, and keeps selections with their steps', () => {
    const { project, show, replace } = openWords()
    const { audioModel, selectionManager } = project
    const selectWord = (index: number) => selectionManager.setSelection(units(index), units(index + 1))
    selectWord(0)
    audioModel.startUpdate()
    project.update(() => replace('so', 'well'))
    project.update(() => replace('um', 'er'))
    audioModel.endUpdate()
    project.updateTimeStamp(true)
    selectWord(1)
    project.metadata.setMeta('width', '9', true)
    selectWord(2)
    project.update(() => replace('hello', 'bye'))

    const selections = [2, 1, 0].map(() => {
      selectionManager.clearSelection()
      project.undo()
      return selectionManager.currentSelection?.[0]
    })
    expect(selections).toEqual([units(2), units(1), 0])
    expect(show()).toBe('so um hello')
    expect(project.canUndo).toBe(false)
  })

  test('tells the callbacks only when the undo steps are what they will be', () => {
    const { project, replace } = openWords()
    const steps: number[] = []
    project.addCallback(() => steps.push(project.audioModel.undoCount))
    project.update(() => replace('um', 'er'), false)
    project.update(() => replace('er', 'um'))
    expect(steps).toEqual([0, 1])
  })
})

test('a project is new until it changes, and changed until exactly that state is saved', () => {
  const { project } = openSpeechProject('')
  expect(project.isNew()).toBe(true)
  project.update(() => project.audioModel.insertSilence(0, units(1), true))
  const stateBeingSaved = project.lastModified
  project.setOutputDb(-6)
  project.updateSavedTimeStamp(stateBeingSaved)
  expect(project.isDirty()).toBe(true)
  project.updateSavedTimeStamp()
  expect([project.isDirty(), project.isNew()]).toEqual([false, false])
})

test('scenes that an older version left without a paragraph have their own words at once', () => {
  const { csProject } = openSpeechProject('a 1 b 1 c 1 d 1').project.audioModel
  for (const seconds of [1, 2]) csProject.sections.addKeyframeAtTime(units(seconds), '{}')
  const project = makeVerboloProjectFromFenraProject(csProject, null)
  const { sections } = project.transcriptModel.sectionsModel
  expect(sections.map(({ paragraphs }) => paragraphs.flat().length)).toEqual([1, 1, 2])
  expect([project.isDirty(), project.canUndo]).toEqual([false, false])
})

test('output levels are decibels', () => {
  const { project } = openSpeechProject('')
  project.setOutputDb(-6)
  expect(project.getOutputDb()).toBeCloseTo(-6)
  project.setOutputDb(-61)
  expect(project.getOutputDb()).toBe(Number.NEGATIVE_INFINITY)
})

test('a new size of the picture is an undo step, and is announced', () => {
  const { project } = openSpeechProject('')
  connectProject(project)
  const sizes: unknown[] = []
  const handler = registerHandler('updateCanvas', (_event, ...size: unknown[]) => sizes.push(size))
  onTestFinished(() => unregisterHandler('updateCanvas', handler))
  project.updateCanvas(1920, 1080)
  project.updateCanvas(1920, 1080)
  expect(sizes).toEqual([[1920, 1080]])
  project.undo()
  expect(project.audioModel.canvasWidth).toBe(0)
  expect(project.metadata.getMeta('width')).toBe('')
  expect(project.canUndo).toBe(false)
})

test('the waveform cache lasts as long as the sound', () => {
  const { project } = openSpeechProject('a 1 b 1')
  const cache = project.getCache(190)
  expect(project.getCache(190)).toBe(cache)
  expect(project.getCache(380)).not.toBe(cache)
  expect(cache.isValid).toBe(false)
  const current = project.getCache(380)
  project.setOutputDb(-1)
  expect(current.isValid).toBe(true)
  project.audioEdits.silence(0, units(1))
  expect(current.isValid).toBe(false)
})

test('recordings are named by their time, in a folder that is made for them', async () => {
  const shim = installNodeTestShim()
  onTestFinished(() => shim.dispose())
  const { project } = openSpeechProject('')
  project.setOutputDirectory(join(shim.folder, 'My Talk'))
  expect(project.fileOnDisk).toBe(join(shim.folder, 'My Talk', 'My Talk.verbolo'))
  const path = await project.generateFilePath('.wav')
  expect(path.replace(/\d/g, '0')).toBe(
    join(shim.folder, 'My Talk', 'Project Data', '0000-00-00T00-00-00-000Z.wav').replace(/\d/g, '0'),
  )
  const others = await Promise.all(Array.from({ length: 5 }, () => project.generateFilePath('.wav')))
  expect(new Set([path, ...others]).size).toBe(6)
  project.storageDirectory = null
  await expect(project.generateFilePath('.wav')).rejects.toThrow('Project does not have writable directory')
})

test('a project that can’t be read again is found out before it is saved', async () => {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const project = await workspace.createProject()
  onTestFinished(() => project.dispose())
  expect((await project.validateProjectDataIntegrity()).isOk()).toBe(true)
  Settings.simulateCorruptProjectOnSave = true
  onTestFinished(() => {
    Settings.simulateCorruptProjectOnSave = false
  })
  expect((await project.validateProjectDataIntegrity())._unsafeUnwrapErr()).not.toBe('')
})
