import { registerHandlers, unregisterHandlers } from '../../foundation/commands/commandBus'
import { Owner } from '../../foundation/tasks/Owner'
import type { ProjectEditor } from '../ProjectEditor'
import { createEditCommands, listenToClipboardEvents } from './editCommands'
import { createExportCommands } from './exportCommands'
import { createFileCommands } from './fileCommands'
import { createKelvistaCommands } from './kelvistaCommands'
import { createPlaybackCommands } from './playbackCommands'
import { progressCommands } from './progressCommands'
import { createRecordingCommands } from './recordingCommands'
import { createSceneCommands } from './sceneCommands'
import { createSelectionCommands } from './selectionCommands'
import { createSettingCommands } from './settingCommands'
import { createSmartSceneCommands } from './smartSceneCommands'
import { createSpeechCommands } from './speechCommands'
import { createTranscriptionCommands } from './transcriptionCommands'
import { createVolumeCommands } from './volumeCommands'

/** Leads every command of the editor to its part. Returns what ends that. */
export function registerSubHandlers(editor: ProjectEditor): () => void {
  const owned = new Owner()
  const groups = [
    createPlaybackCommands(editor),
    createRecordingCommands(editor),
    createEditCommands(editor),
    createSelectionCommands(editor),
    createSceneCommands(editor),
    createSmartSceneCommands(editor),
    createVolumeCommands(editor),
    createSettingCommands(editor),
    createFileCommands(editor),
    createExportCommands(editor),
    createKelvistaCommands(editor),
    createTranscriptionCommands(editor),
    createSpeechCommands(editor),
    progressCommands,
  ]
  for (const handlers of groups) {
    registerHandlers(handlers)
    owned.add(() => unregisterHandlers(handlers))
  }
  owned.add(listenToClipboardEvents(editor))
  return () => owned.dispose()
}
