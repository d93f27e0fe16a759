import { type CommandHandlers, sendLocalCommand } from '../../foundation/commands/commandBus'
import { promptExportAudio, promptExportCaptions, promptExportScript } from '../export/exportPrompts'
import { displaySelectionWordCount, displayWordCount } from '../export/wordCount'
import type { ProjectEditor } from '../ProjectEditor'
import { thenPause } from './thenPause'

export function createExportCommands(editor: ProjectEditor): CommandHandlers {
  return {
    promptExportAudio: () => sendLocalCommand('showFileExportModal', 'all'),
    promptExportAudioSelection: () => sendLocalCommand('showFileExportModal', 'selection'),
    promptExportAudioSection: (_event, start) => sendLocalCommand('showFileExportModal', start),
    exportAudio: (_event, range, settings) => promptExportAudio(editor, range, settings),
    exportCaptions: (_event, languages) => promptExportCaptions(editor, languages),
    showExportCaptionsModal: () => editor.playback.pause(),
    getWordCount: () => displayWordCount(editor),
    getSelectionWordCount: () => displaySelectionWordCount(editor),
    ...thenPause(editor, {
      exportTranscript: () => promptExportScript(editor, 'all'),
      exportTranscriptSelection: () => promptExportScript(editor, 'selection'),
    }),
  }
}
