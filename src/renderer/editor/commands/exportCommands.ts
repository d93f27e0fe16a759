import type { ExportRangeType } from '../../export/file/getExportExtent'
import { type CommandHandlers, sendLocalCommand } from '../../foundation/commands/commandBus'
import type { ExportSettings } from '../../model/project/export/ExportSettings'
import { promptExportAudio, promptExportCaptions, promptExportScript } from '../export/exportPrompts'
import { displaySelectionWordCount, displayWordCount } from '../export/wordCount'
import type { ProjectEditor } from '../ProjectEditor'
import { thenPause } from './thenPause'

export function createExportCommands(editor: ProjectEditor): CommandHandlers {
  return {
    promptExportAudio: () => sendLocalCommand('showFileExportModal', 'all'),
    promptExportAudioSelection: () => sendLocalCommand('showFileExportModal', 'selection'),
    promptExportAudioSection: (_event, start: number) => sendLocalCommand('showFileExportModal', start),
    exportAudio: (_event, range: ExportRangeType, settings: ExportSettings) =>
      promptExportAudio(editor, range, settings),
    exportCaptions: (_event, languages: string[]) => promptExportCaptions(editor, languages),
    showExportCaptionsModal: () => editor.playback.pause(),
    getWordCount: () => displayWordCount(editor),
    getSelectionWordCount: () => displaySelectionWordCount(editor),
    ...thenPause(editor, {
      exportTranscript: () => promptExportScript(editor, 'all'),
      exportTranscriptSelection: () => promptExportScript(editor, 'selection'),
    }),
  }
}
