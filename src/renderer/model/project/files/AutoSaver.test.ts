import { existsSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Settings } from '../../../foundation/settings/Settings'
import { open, openWorkspace, record, save, saveAs } from '../testing/openWorkspace'
import type { VerboloProject } from '../VerboloProject'
import { AutoSaver, MAX_SAVES } from './AutoSaver'

const INTERVAL = 20

beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})

async function openProject({ isSaved = true, interval = INTERVAL } = {}) {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const project = await workspace.createProject()
  await record(project, 'so 0.3')
  const folder = join(workspace.projects, 'Talk')
  if (isSaved) await saveAs(project, folder)
  const saver = AutoSaver.start(project, interval)
  onTestFinished(async () => {
    saver.dispose()
    await waitForBackup(saver)
    project.dispose()
  })
  const backups = join(isSaved ? folder : workspace.projects, 'Backup')
  const list = () =>
    existsSync(backups)
      ? readdirSync(backups, { recursive: true, encoding: 'utf8' })
          .filter(name => name.endsWith('.verbolo'))
          .sort()
      : []
  return { workspace, project, folder, saver, backups, list }
}

/** Until it is written to the end. Removes none. */
const waitForBackup = (saver: AutoSaver) => saver.removeAutoSaves(Number.POSITIVE_INFINITY)
const change = (project: VerboloProject) => project.setOutputDb(-30 * Math.random())
const waitFor = (check: () => void) => vi.waitFor(check, { timeout: 10_000, interval: 5 })
const pause = (intervals: number) => new Promise(resolve => setTimeout(resolve, intervals * INTERVAL))

test('backs up what changed, keeps the last ones, and stops when all is saved', async () => {
  const { project, folder, saver, backups, list } = await openProject()
  await pause(3)
  expect(list()).toEqual([])
  for (let number = 1; number <= MAX_SAVES + 2; number++) {
    change(project)
    const before = list().at(-1)
    await waitFor(() => expect(list().at(-1)).not.toBe(before))
  }
  await waitFor(() => expect(list()).toHaveLength(MAX_SAVES))
  const newest = await open(join(backups, list().at(-1)!))
  expect(newest.getOutputDb()).toBeCloseTo(project.getOutputDb())
  newest.dispose()

  await save(project)
  await waitForBackup(saver)
  const afterSave = list()
  await pause(3)
  expect(list()).toEqual(afterSave)
  expect(existsSync(join(folder, 'Talk.verbolo'))).toBe(true)
})

test('waits for the end of a recording', async () => {
  const { project, list } = await openProject()
  const recording = {
    state: 'started' as 'started' | 'stopped',
    audioFile: '',
    sampleIndex: 0,
    getScaledSampleCount: () => 0,
  }
  project.sound.startRecording(recording)
  change(project)
  await pause(4)
  expect(list()).toEqual([])
  recording.state = 'stopped'
  await waitFor(() => expect(list()).toHaveLength(1))
})

test('backs up a recording as soon as it is in the project', async () => {
  const { project, list } = await openProject({ interval: 60_000 })
  const audioFile = await project.generateFilePath('.wav')
  project.sound.startRecording({
    state: 'stopping',
    audioFile,
    sampleIndex: 0,
    getScaledSampleCount: () => 0,
  })
  change(project)
  await record(project, 'hours 0.3', basename(audioFile))
  await waitFor(() => expect(list()).toHaveLength(1))
})

test('a project without a file has its backups in a folder of their own, until it is saved', async () => {
  const { project, folder, saver, backups, list } = await openProject({ isSaved: false })
  await waitFor(() => expect(list()).toHaveLength(1))
  expect(dirname(list()[0])).toContain(String(new Date().getFullYear()))
  writeFileSync(folder, 'in the way')
  await expect(saveAs(project, folder)).rejects.toThrow()
  await saver.removeAutoSaves(0)
  expect(list()).toHaveLength(1)
  rmSync(folder)
  await saveAs(project, folder)
  await saver.removeAutoSaves(0)
  expect(existsSync(backups)).toBe(true)
  expect(readdirSync(backups)).toEqual([])
})

test('work that came back from a backup soon has a new one', async () => {
  const { list } = await openProject({ isSaved: false, interval: 12_000 })
  await waitFor(() => expect(list()).toHaveLength(1))
})

test('giving up changes removes only the backups that are newer than the file', async () => {
  const { project, saver, list } = await openProject()
  change(project)
  await waitFor(() => expect(list()).toHaveLength(1))
  const saved = Date.now() + 1
  await pause(1)
  change(project)
  await waitFor(() => expect(list()).toHaveLength(2))
  const [first] = list()
  await saver.removeAutoSaves(saved)
  expect(list()).toEqual([first])
})

test('tells once that it can’t write, and goes on trying', async () => {
  const { workspace, project, backups, list } = await openProject()
  writeFileSync(backups, 'in the way')
  workspace.dialogs.answerNext('OK')
  change(project)
  await waitFor(() => expect(workspace.dialogs.shown).not.toEqual([]))
  await pause(5)
  expect(workspace.dialogs.shown).toMatchObject([{ message: expect.stringContaining("can't back up") }])
  rmSync(backups)
  await waitFor(() => expect(list()).toHaveLength(1))
})

test('a damaged project is reported, and leaves the good backups alone', async () => {
  const { workspace, project, list } = await openProject()
  change(project)
  await waitFor(() => expect(list()).toHaveLength(1))
  const good = list()
  Settings.simulateCorruptProjectOnSave = true
  onTestFinished(() => {
    Settings.simulateCorruptProjectOnSave = false
  })
  workspace.dialogs.answerNext('OK')
  change(project)
  await waitFor(() => expect(workspace.dialogs.shown).toMatchObject([{ title: 'Save Failed' }]))
  await pause(4)
  expect(list()).toEqual(good)
  expect(workspace.dialogs.shown).toHaveLength(1)
})
