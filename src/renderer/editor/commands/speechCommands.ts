import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'
import type { Speech } from '../speech/Speech'
import { thenPause } from './thenPause'

export const createSpeechCommands = (editor: ProjectEditor): CommandHandlers =>
  thenPause(editor, {
    generateSpeech: (_event, ...request: Parameters<Speech['generateSpeech']>) =>
      editor.speech.generateSpeech(...request),
  })
