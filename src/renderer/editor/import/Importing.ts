import { err, type Result } from 'neverthrow'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import { verbolo_analytics_default as analytics } from '../../foundation/cloud/verboloAnalytics'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { videoFileExtensions } from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { getExtension } from '../../foundation/system/files'
import { getErrorFromUnknown, UserCanceledError } from '../../foundation/tasks/errors'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'
import { updateProgress } from '../../stores/progressRequests'
import { setImportStatus } from '../../stores/useUiOptionsStore'
import { showTranscribingDialog } from '../../transcription/transcriptionProgress'
import { Turns } from '../files/Turns'
import type { ProjectEditor } from '../ProjectEditor'
import { AudioImporter } from './AudioImporter'
import { askBeforeImport, showImportFailure } from './importPrompts'
import { importText, isTextFile } from './importText'

/** Brings sound, video and text into the open project. `sceneStart` names the scene that media are to replace. */
export class Importing {
  private readonly editor: ProjectEditor
  private readonly turns = new Turns()

  constructor(editor: ProjectEditor) {
    this.editor = editor
  }

  /**
   * A file that is dropped during an import waits for it. True when all went well; failures have been shown. `source`
   * tells the analytics where the file came from.
   */
  importFile(path: string, sceneStart: number | null, source: string): Promise<boolean> {
    const { project } = this.editor
    return this.turns.takeOrJoin(path, async () => {
      if (project.isDisposed || this.editor.lifecycle.isClosed) return false
      const { duration } = project
      const before = { 'new project': project.isNew(), 'dialog shown': Settings.showImportOptionsDialog }
      setImportStatus(true)
      try {
        if (isTextFile(path)) return !this.editor.speechWork.isBusy && (await importText(project, path))
        if ((await this.importAudio(path, sceneStart)).isErr()) return false
        if (sceneStart === null && Settings.selectedImportMode === 'smartScenes') {
          sendLocalCommand('applySmartScenesForLastSection')
          // The next file must not change the project under the model's eyes.
          await this.editor.languageWork.whenEnded()
        }
        return true
      } finally {
        setImportStatus(false)
        analytics.mediaImported({
          source,
          'duration seconds': project.isDisposed ? 0 : Math.floor(project.duration - duration),
          format: getFormat(path),
          'smart scenes': Settings.selectedImportMode === 'smartScenes',
          ...before,
        })
      }
    })
  }

  /** A headless import neither asks nor shows anything. */
  async importAudio(
    path: string,
    sceneStart: number | null = null,
    headless = false,
  ): Promise<Result<void, string>> {
    const { project, speechWork } = this.editor
    const refusal = err('Nothing can be imported during a recording or a transcription')
    if (speechWork.isBusy) return refusal
    if (!headless) {
      const consent = await askBeforeImport(sceneStart !== null)
      if (consent.isErr()) return consent
      if (project.isDisposed) return err(UserCanceledError.message)
      if (speechWork.isBusy) return refusal
    }
    try {
      return await this.runImporter(project, path, sceneStart, !headless)
    } catch (thrown) {
      if (thrown === UserCanceledError) return err(UserCanceledError.message)
      console.error('Import failed:', thrown)
      void reportErrorAsWarning(thrown)
      const error = getErrorFromUnknown(thrown)
      return err(
        headless ? error.message || strings.errorMessage.importFileMessage : await showImportFailure(error),
      )
    }
  }

  private runImporter(
    project: VerboloProject,
    path: string,
    sceneStart: number | null,
    interactive: boolean,
  ) {
    const { projectTitleUpdater } = project
    const { originalSourceFile } = projectTitleUpdater
    this.editor.playback.pause()
    return this.editor.speechWork.run('importing', async token => {
      if (interactive) showImportProgress()
      projectTitleUpdater.originalSourceFile = path
      try {
        return await new AudioImporter(project, sceneStart, token, interactive).importFile(path)
      } catch (error) {
        projectTitleUpdater.originalSourceFile = originalSourceFile
        throw error
      }
    })
  }
}

function showImportProgress(): void {
  const message = strings.importingFile
  if (Settings.transcribeOnImport) showTranscribingDialog()
  else updateProgress({ message, value: null, estimatedFinish: null, canCancel: false, isVisible: true })
}

export function getFormat(path: string): string[] {
  if (videoFileExtensions.includes(getExtension(path).toLowerCase())) return ['video', 'audio']
  return [isTextFile(path) ? 'text' : 'audio']
}
