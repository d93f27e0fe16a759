import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'
import { thenPause } from './thenPause'

export const createSpeechCommands = (editor: ProjectEditor): CommandHandlers =>
  thenPause(editor, {
    // A voice may have to be downloaded first.
    generateSpeech: (_event, ...request) =>
      editor.importing.holdDuring(editor.speech.generateSpeech(...request)),
  })
