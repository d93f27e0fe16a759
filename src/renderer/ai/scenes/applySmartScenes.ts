import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { capitalize } from '../../model/transcript/text/scriptText'
import { strings } from '../../resources/strings'
import { CustomAzureTokenCredential } from '../languageModel/CustomAzureTokenCredential'
import type { ModalWork } from '../ModalWork'
import { tell } from '../modelDialogs'
import { updateWholly, watchScenes } from '../projectChanges'
import { type DetectedScene, generateSmartScenes } from './generateSmartScenes'
import { createTimedTranscript } from './timedWords'

/** Divides the scene that starts at the time, else the whole project, into titled scenes, in one undo step. */
export async function applySmartScenes(
  project: VerboloProject,
  work: ModalWork,
  sectionStartTime = 0,
): Promise<void> {
  const items = sectionStartTime
    ? project.transcriptModel.sectionsModel.getSectionItemsAtTime(sectionStartTime)
    : project.transcript.items
  // Sound that nobody has transcribed gives the model nothing to read.
  if (!items.some(item => item.isTextWord)) return
  const assertUnchanged = watchScenes(project)
  try {
    await work.run(strings.importWorkflow.smartScenes.progressText, async token => {
      const scenes = await splitItemsIntoScenes(items, token)
      if (token.aborted || scenes.length === 0) return
      assertUnchanged()
      addScenes(project, scenes)
    })
  } catch (error) {
    console.error('Error:', error)
    const { RequestFailedHeader, RequestFailedMessage } = strings.suggestedEdits.error
    await tell(RequestFailedHeader, RequestFailedMessage)
  }
}

/** None when the model fails: the words are there all the same. */
async function splitItemsIntoScenes(items: readonly TranscriptItem[], signal: AbortSignal) {
  const credential = new CustomAzureTokenCredential(await auth_service_default.getAccessToken())
  const scenes = await generateSmartScenes(createTimedTranscript(items), credential, signal)
  if (scenes.isErr()) console.error('Error finding smart sections:', scenes.error)
  return scenes.unwrapOr([])
}

function addScenes(project: VerboloProject, scenes: readonly DetectedScene[]): void {
  const { editRate, transcript, transcriptModel } = project
  const { sectionsModel } = transcriptModel
  updateWholly(project, () => {
    for (const { startTime, title } of scenes) {
      sectionsModel.addSectionAtTime(startTime)
      sectionsModel.addSectionTitleAtTime(startTime, title)
      const word = transcript.findWordAtEditTime(startTime)
      if (!word?.isTextWord) continue
      const text = capitalize(word.displayText)
      // Not as a change of its own: all words would be read anew for every scene.
      if (text !== word.displayText) transcriptModel.replaceWordText(word, text, editRate)
    }
  })
}
