import { readdirSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openWorkspace, record, save, saveAs } from '../testing/openWorkspace'
import { getNewBackupPath } from './backupFiles'
import { ProjectReaderFactory } from './ProjectReaderFactory'
import { VerboloProjectWriter } from './VerboloProjectWriter'

beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})

test('after the clock was set back, what is written last is still what opens', async () => {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const project = await workspace.createProject()
  onTestFinished(() => project.dispose())
  await record(project, 'so 0.3')
  const folder = join(workspace.projects, 'Talk')
  const file = join(folder, 'Talk.verbolo')
  await saveAs(project, folder)
  const inAnHour = Date.now() / 1000 + 3600
  utimesSync(file, inAnHour, inAnHour)

  const backUp = (name: string) =>
    new VerboloProjectWriter(project, 'none').write(join(folder, 'Backup', name))
  for (const name of ['2.verbolo', '1.verbolo']) await backUp(name)
  workspace.dialogs.answerNext('Auto-saved')
  const reader = (await ProjectReaderFactory.createReader(file))._unsafeUnwrap()
  expect(reader.sourceProjectFilePath).toBe(join(folder, 'Backup', '1.verbolo'))

  await save(project)
  const saved = (await ProjectReaderFactory.createReader(file))._unsafeUnwrap()
  expect(saved.sourceProjectFilePath).toBe(file)
  const times = readdirSync(join(folder, 'Backup')).map(
    name => statSync(join(folder, 'Backup', name)).mtimeMs,
  )
  const savedTime = statSync(file).mtimeMs
  expect(savedTime).toBeGreaterThan(Math.max(...times))

  await save(project)
  // More than disks may round it by: of one size, both saves would look like one to another computer.
  expect(statSync(file).mtimeMs - savedTime).toBeGreaterThan(2000)
})

test('and of all unsaved projects the one that was backed up last is offered', async () => {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const project = await workspace.createProject()
  onTestFinished(() => project.dispose())
  const [earlier, last] = ['Saturday', 'Friday'].map(day =>
    getNewBackupPath(join(workspace.projects, 'Backup', day)),
  )
  await new VerboloProjectWriter(project, 'none').write(earlier)
  const inAnHour = Date.now() / 1000 + 3600
  utimesSync(earlier, inAnHour, inAnHour)
  await new VerboloProjectWriter(project, 'none').write(last)
  workspace.dialogs.answerNext('Auto-saved')
  expect((await ProjectReaderFactory.getTemporaryBackup())?.sourceProjectFilePath).toBe(last)
})
