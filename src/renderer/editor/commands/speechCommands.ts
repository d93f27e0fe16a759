import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'
import { thenPause } from './thenPause'

export const createSpeechCommands = (editor: ProjectEditor): CommandHandlers =>
  thenPause(editor, {
    generateSpeech: (_event, ...request) => editor.speech.generateSpeech(...request),
  })
