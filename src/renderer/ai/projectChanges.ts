import type { VerboloProject } from '../model/project/VerboloProject'
import type { ScriptSection } from '../model/transcript/sections/ScriptSection'

/**
 * The modal keeps the person from editing while speech, a video or a text is made, but not the command line. The answer
 * names places in the scene as it was, and after an edit would replace other words. Only those count: a mark that is set
 * on the scene meanwhile must not cost the wait.
 */
export function isSceneUnchanged(project: VerboloProject, scene: ScriptSection): boolean {
  const current = project.transcriptModel.sectionsModel.getSectionAtTime(scene.startTime)
  if (project.isDisposed || current?.startTime !== scene.startTime) return false
  return current === scene || describeWords(current) === describeWords(scene)
}

/** An edit of the sound gives the words that it touches new ids. */
const describeWords = ({ paragraphs }: ScriptSection) =>
  paragraphs.map(items => items.map(({ id, text, end }) => `${id} ${text} ${end.editTime}`)).join('\n')

/** The returned function throws when any scene is no longer as it is now. */
export function watchScenes(project: VerboloProject): () => void {
  const { sectionsModel } = project.transcriptModel
  const before = sectionsModel.sections
  return () => {
    const isAsLong = !project.isDisposed && sectionsModel.sections.length === before.length
    if (!isAsLong || !before.every(scene => isSceneUnchanged(project, scene))) {
      throw new Error('The project was changed while the model worked')
    }
  }
}

/** One undo step, of which nothing stays when it throws half-way. */
export function updateWholly<Value>(project: VerboloProject, change: () => Value): Value {
  // A step that somebody else has opened would be taken back with all that is theirs.
  const isOwnStep = !project.audioModel.batchUpdateInProgress
  return project.update(() => {
    try {
      return change()
    } catch (error) {
      if (isOwnStep) project.audioModel.revertUpdate()
      throw error
    }
  })
}
