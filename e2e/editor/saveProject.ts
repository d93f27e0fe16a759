import { join } from 'node:path'
import { openWorkspace, record, saveAs } from '../../src/renderer/model/project/testing/openWorkspace'
import type { VerboloProject } from '../../src/renderer/model/project/VerboloProject'

/** The words of a transcribed scene as "text seconds text seconds" ("_" is a pause), or anything done to a project. */
export type Content = string | ((project: VerboloProject) => unknown)

/** Writes the project "Talk", with sound, among the projects of that home folder. Returns its file. */
export async function saveProject(home: string, ...contents: Content[]): Promise<string> {
  const workspace = openWorkspace(home)
  const project = await workspace.createProject()
  try {
    for (const content of contents)
      await (typeof content === 'string' ? addScene(project, content) : content(project))
    await saveAs(project, join(workspace.projects, 'Talk'))
    return project.fileOnDisk!
  } finally {
    project.dispose()
    workspace.dispose()
  }
}

export async function addScene(project: VerboloProject, words: string): Promise<void> {
  const start = project.durationEditTime
  await record(project, words)
  project.update(() =>
    project.transcriptModel.setSectionTranscriptionMetadataInRange(
      start,
      project.durationEditTime,
      true,
      true,
    ),
  )
}

/** A text as the content of a scene, each word as long as the others. */
export const spoken = (text: string, secondsPerWord = 0.25): string =>
  text
    .split(' ')
    .map(word => `${word} ${secondsPerWord}`)
    .join(' ')
