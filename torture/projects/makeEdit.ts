import type { Random } from '../../src/engine/testing/random'
import { record } from '../../src/renderer/model/project/testing/openWorkspace'
import type { VerboloProject } from '../../src/renderer/model/project/VerboloProject'

const MOST_WORDS = 30

export async function makeEdit(project: VerboloProject, random: Random): Promise<void> {
  const { items } = project.transcript
  const word = items.length > 0 ? random.pick(items) : undefined
  const choice = random.next()
  if (!word || (choice < 0.2 && items.length < MOST_WORDS)) await record(project, 'so 0.05 um 0.05 yes 0.1')
  else if (choice < 0.5) project.audioEdits.rippleDelete(word.start.editTime, word.end.editTime)
  else if (choice < 0.7) project.audioEdits.silence(word.start.editTime, word.end.editTime)
  else if (choice < 0.85) project.undo()
  else project.redo()
}
