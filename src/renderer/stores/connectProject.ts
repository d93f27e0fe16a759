import { sendCommand, sendLocalCommand } from '../foundation/commands/commandBus'
import { Settings } from '../foundation/settings/Settings'
import type { ProjectHost } from '../model/project/ProjectHost'
import type { VerboloProject } from '../model/project/VerboloProject'
import { setFirstSelectionValues } from './firstSelection'
import { reportMediaEdit } from './mediaEditAnalytics'
import { runWithProgress } from './progressRequests'
import { getUiOptionsState, setActiveWord, setScriptingCursorPosition } from './useUiOptionsStore'

/**
 * Makes a project the one that the page shows: its selections replace those in the stores, and from now on it reaches
 * the stores and sends its commands. Returns what ends that. End its player first, or nobody hears it stop.
 */
export function connectProject(project: VerboloProject): () => void {
  const { selectionManager } = project
  const host = createPageHost()
  project.host = host
  selectionManager.updateTranscript(project.transcript)
  host.showSelectionRange(selectionManager.currentSelectionRange)
  host.showScriptSelection(selectionManager.scriptingSelection)
  return () => {
    if (project.host === host) project.host = null
  }
}

function createPageHost(): ProjectHost {
  let shown: { fileOnDisk: string; title: string } | undefined
  return {
    showSelectionRange: range => sendLocalCommand('selectionRangeChanged', range),
    showScriptSelection: selection => sendLocalCommand('scriptingSelectionChanged', selection),
    showFirstSelection: setFirstSelectionValues,
    endWordBoundaryEditing() {
      if (getUiOptionsState().isEditingWordBoundary) sendLocalCommand('disableEditWordBoundary')
    },
    seek: time => sendLocalCommand('seek', time),
    getScriptCursor: () => getUiOptionsState().scriptingCursorPosition,
    setScriptCursor: setScriptingCursorPosition,
    getActiveWord: () => getUiOptionsState().activeWord,
    setActiveWord,
    showPlayback: isPlaying => sendLocalCommand(isPlaying ? 'playbackStarted' : 'playbackStopped'),
    showCanvasSize: (width, height) => sendLocalCommand('updateCanvas', width, height),
    showTitle(fileOnDisk, title, isDirty) {
      if (shown?.title === title && shown.fileOnDisk === fileOnDisk) return
      shown = { fileOnDisk, title }
      sendCommand('updateWindowTitle', fileOnDisk, title, isDirty)
    },
    adoptLanguage(code) {
      Settings.projectLanguage = code
      // The voice spoke the old language.
      Settings.ttsStoredConfig = null
    },
    runWithProgress,
    reportMediaEdit,
  }
}
