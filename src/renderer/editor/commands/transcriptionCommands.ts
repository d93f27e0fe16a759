import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export const createTranscriptionCommands = ({ transcribing }: ProjectEditor): CommandHandlers => ({
  transcribeProject: () => transcribing.transcribeProject(),
  transcribeSelection: () => transcribing.transcribeSelection(),
  transcribeNonTranscribedSection: (_event, start) => transcribing.transcribeSectionAtTime(start),
  postProcessProjectTranscript: () => transcribing.postProcessProjectTranscript(),
  postProcessProjectTranscriptSelection: () => transcribing.postProcessProjectTranscriptSelection(),
})
