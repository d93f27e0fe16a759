import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { type Random, randomFrom } from '../../src/engine/testing/random'
import { AutoSaver } from '../../src/renderer/model/project/files/AutoSaver'
import {
  open,
  openWorkspace,
  record,
  save,
  saveAs,
} from '../../src/renderer/model/project/testing/openWorkspace'
import type { VerboloProject } from '../../src/renderer/model/project/VerboloProject'
import { takePrint, writeEntry } from './Journal'

export interface Orders {
  home: string
  journal: string
  seed: number
  backupInterval: number
}

const MOST_WORDS = 30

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
    await edit(project, random)
    await setTimeout(random.below(15))
  }
}

async function edit(project: VerboloProject, random: Random): Promise<void> {
  const { items } = project.transcript
  const word = items.length > 0 ? random.pick(items) : undefined
  const choice = random.next()
  if (!word || (choice < 0.2 && items.length < MOST_WORDS)) await record(project, 'so 0.05 um 0.05 yes 0.1')
  else if (choice < 0.5) project.audioEdits.rippleDelete(word.start.editTime, word.end.editTime)
  else if (choice < 0.7) project.audioEdits.silence(word.start.editTime, word.end.editTime)
  else if (choice < 0.85) project.undo()
  else project.redo()
}

export function listProjects(folder: string): string[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder)
    .map(name => join(folder, name, `${name}.verbolo`))
    .filter(file => existsSync(file))
}
