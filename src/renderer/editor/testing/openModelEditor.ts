import { expect, onTestFinished, vi } from 'vitest'
import { ScriptedModel } from '../../../services/languageModel/testing/ScriptedModel'
import { dialogSlot, onCloseInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { describeDocument } from '../../model/project/testing/openWorkspace'
import { startVoiceServices } from '../../voice/testing/startVoiceServices'
import { openTestEditor } from './openTestEditor'

/** The test editor with the real gateways and voices, and a scripted language model. Each word lasts half a second. */
export async function openModelEditor(...scenes: string[]) {
  const test = await openTestEditor(...scenes.map(text => text.replace(/\S+/g, '$& 0.5')))
  const services = await startVoiceServices()
  onTestFinished(services.close)
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  const { project } = test.editor
  return Object.assign(test, {
    services,
    project,
    sectionsModel: project.transcriptModel.sectionsModel,
    model: await ScriptedModel.startAndName(),
    /** All that undo brings back. */
    describe: () => [describeDocument(project), project.duration, project.metadata.getProjectLanguage()],
    /** Waits for the dialog, presses the button with that id, and gives the text that was shown. */
    async answer(title: string, id: string) {
      await expect.poll(() => dialogSlot.getState(), { interval: 5 }).toMatchObject({ show: true, title })
      const { subtitle } = dialogSlot.getState()
      onCloseInputDialog(id, true)
      return subtitle
    },
  })
}
