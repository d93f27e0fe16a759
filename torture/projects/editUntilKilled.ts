import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { randomFrom } from '../../src/engine/testing/random'
import { AutoSaver } from '../../src/renderer/model/project/files/AutoSaver'
import { open, openWorkspace, save, saveAs } from '../../src/renderer/model/project/testing/openWorkspace'
import { takePrint, writeEntry } from './Journal'
import { makeEdit } from './makeEdit'

export interface Orders {
  home: string
  journal: string
  seed: number
  backupInterval: number
}

/** Somebody in a great hurry: edits without a pause, also while the project is being saved and backed up. */
export async function editUntilKilled({ home, journal, seed, backupInterval }: Orders): Promise<never> {
  const random = randomFrom(seed)
  const workspace = openWorkspace(home)
  const saved = listProjects(workspace.projects)
  const project =
    saved.length > 0 && random.below(3) > 0 ? await open(random.pick(saved)) : await workspace.createProject()

  let lastState = -1
  const writeState = () => {
    if (project.lastModified === lastState) return
    lastState = project.lastModified
    const entry = { state: lastState, print: takePrint(project), time: Date.now() }
    writeEntry(journal, { event: 'changed', ...entry })
  }
  project.addCallback(writeState)
  writeState()
  const autoSaver = AutoSaver.start(project, backupInterval)
  process.send?.('ready')

  // By this process's own timers, which keep their order however late they come on a busy machine.
  let removals = 0
  let removal = Promise.resolve()
  const noteWhatIsDue = async () => {
    while (true) {
      const earlierRemovals = removals
      await removal
      const state = lastState
      await setTimeout(backupInterval)
      await autoSaver.whenWritten()
      if (removals === earlierRemovals) writeEntry(journal, { event: 'due', state })
    }
  }
  void noteWhatIsDue()

  const write = async (file: string, saving: Promise<void>) => {
    writeEntry(journal, { event: 'saving', file })
    await saving
    writeEntry(journal, { event: 'saved', file, state: project.lastSaved })
  }
  const saveSomewhere = async () => {
    if (project.fileOnDisk && random.below(8) > 0) return write(project.fileOnDisk, save(project))
    const name = `Talk ${random.below(1e9)}`
    const folder = join(workspace.projects, name)
    await write(join(folder, `${name}.verbolo`), saveAs(project, folder))
    writeEntry(journal, { event: 'removingBackups' })
    removals++
    removal = autoSaver.removeAutoSaves(0)
    await removal
  }

  // Some never think of saving: they need their backups.
  const editsBetweenSaves = random.pick([5, 500])
  let saving: Promise<void> = Promise.resolve()
  while (true) {
    if (random.below(editsBetweenSaves) === 0) {
      await saving
      saving = saveSomewhere()
    }
    await makeEdit(project, random)
    await setTimeout(random.below(15))
  }
}

export function listProjects(folder: string): string[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder)
    .map(name => join(folder, name, `${name}.verbolo`))
    .filter(file => existsSync(file))
}
