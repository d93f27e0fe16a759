import { err, ok } from 'neverthrow'
import type { KVBProjectRegistry } from '../../../engine/Fenra'
import { updateKVBContinuousEditingFilesLegacy } from '../../export/kelvista/legacy/legacyRefresh'
import { updateKVBContinuousEditingFilesV4 } from '../../export/kelvista/localSession/localRefresh'
import type { KelvistaSyncOptions } from '../../export/kelvista/options/KelvistaSyncOptions'
import { getCurrentState } from '../../export/kelvista/options/useKelvistaExportStore'
import type { KelvistaImportData } from '../../export/kelvista/readVerboloUrl'
import { getGlobalSessionMapPath, getRegistryPath } from '../../export/kelvista/sessions/sessionMap'
import type { SyncError, Synced } from '../../export/kelvista/syncing'
import { getKelvistaInstallStatusWithErrorDialog } from '../../export/kelvista/useKelvistaInstallStatusStore'
import { showUnaskedError } from '../../foundation/dialogs/nativeDialogs'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { Turns } from '../../foundation/tasks/Turns'
import { getFenra } from '../../model/project/engine/getFenra'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'
import { resetProgressState } from '../../stores/useUiOptionsStore'
import type { Saving } from '../files/Saving'
import { exportToKelvista, type HandOverHost } from './exportToKelvista'
import { handleKelvistaImport, type ImportHost } from './handleKelvistaImport'
import { initRegistryCallback, type RelocationHost } from './handleRegistryChange'

type Host = HandOverHost & ImportHost & RelocationHost & { readonly saving: Pick<Saving, 'syncInTurn'> }

/** The editor's dealings with the video editor: handing a project over, keeping it in sync, and taking media in. */
export class KelvistaLink {
  private readonly editor: Host
  private readonly imports = new Turns()
  private registry: KVBProjectRegistry | null = null
  private followSession = () => {}
  private handOver: { readonly stopper: AbortController; readonly ended: Promise<void> } | null = null
  private holdsSyncs = false
  /** Saved during a hand-over. */
  private unsynced: VerboloProject | null = null

  constructor(editor: Host) {
    this.editor = editor
  }

  get isHandingOver(): boolean {
    return this.handOver !== null
  }

  /** Failures have been shown when it completes. A second request only waits for the first. */
  exportToKelvista(options: KelvistaSyncOptions): Promise<void> {
    if (this.handOver) return this.handOver.ended
    const stopper = new AbortController()
    const holdSyncs = () => {
      this.holdsSyncs = true
      return this.editor.saving.whenSaved()
    }
    const request = { project: this.editor.project, options, stopped: stopper.signal, holdSyncs }
    const ended = exportToKelvista(this.editor, request).finally(() => {
      this.handOver = null
      this.releaseSyncs()
    })
    this.handOver = { stopper, ended }
    return ended
  }

  /** What was saved meanwhile is synced among the saves: whoever closes the project waits for it, as for those. */
  private releaseSyncs(): void {
    const { unsynced } = this
    this.holdsSyncs = false
    this.unsynced = null
    if (!unsynced || unsynced !== this.editor.project) return
    // The video editor is only about to take a new local session. The save that follows its move syncs.
    const hasSession = !channelFeatures.localSessionMap || unsynced.metadata.getKVBSessionMapPath()
    if (hasSession) void this.editor.saving.syncInTurn()
  }

  /** Completes when the hand-over writes no more. */
  async cancelHandOver(): Promise<void> {
    this.handOver?.stopper.abort(UserCanceledError)
    await this.handOver?.ended
  }

  /** For the end of a save, which a failure here doesn't undo. Gives the failure, which has been shown. */
  async syncWithKelvistaIfContinuous(): Promise<SyncError | null> {
    const { project } = this.editor
    if (this.holdsSyncs) this.unsynced = project
    if (this.holdsSyncs || !project.metadata.continuousEditing()) return null
    const synced = await updateKVBContinuousEditingFiles(project, getCurrentState()).catch(error => {
      console.error(error)
      return err('failedToSavePayloadFile' as const)
    })
    if (synced.isOk()) return null
    console.error('Failed to sync with Kelvista: ', synced.error)
    resetProgressState('kelvistaSync')
    const texts = strings.errorMessage.kelvistaSyncError
    const { title, message } =
      synced.error === 'projectLocationChangedDuringSync'
        ? texts.projectLocationChangedDuringSync
        : texts.failedToWriteContinuousEditingFiles
    await showUnaskedError(message, title)
    return synced.error
  }

  importFromKelvista(media: KelvistaImportData): Promise<void> {
    return this.imports.takeOrJoin(JSON.stringify(media), async () => {
      const imported = await handleKelvistaImport(this.editor, media)
      if (imported.isOk()) return
      console.error('Failed to import from Kelvista. Error: ', imported.error)
      const { title, message } = strings.errorMessage.kelvistaImportError.failedToImportGeneric
      await showUnaskedError(message, title)
    })
  }

  /** The user's own request. It waits for what runs, which would enter the session in its map again. */
  async terminateKelvistaSyncSession(): Promise<void> {
    const { project, saving } = this.editor
    await this.handOver?.ended
    await saving.whenSaved()
    if (!project.isDisposed) project.update(() => endSession(project), false, false)
  }

  /** For a project that is being closed: the video editor would wait for a file that is never going to exist. */
  endSessionIfNeverSaved(): void {
    const { project } = this.editor
    if (!project.fileOnDisk && project.metadata.continuousEditing()) endSession(project)
  }

  /** For each linked project that opens: the video editor may move or end a session at any time. */
  initKvbRegistry(): void {
    if (!channelFeatures.localSessionMap) return
    if (!this.registry) {
      this.registry = getFenra().createRegistry(getRegistryPath())
      this.followSession = initRegistryCallback(this.registry, this.editor)
    }
    this.followSession()
  }

  dispose(): void {
    this.registry?.dispose()
  }
}

async function updateKVBContinuousEditingFiles(
  project: VerboloProject,
  options: KelvistaSyncOptions,
): Promise<Synced> {
  if (channelFeatures.localSessionMap) return updateKVBContinuousEditingFilesV4(project, options)
  const installed = await getKelvistaInstallStatusWithErrorDialog()
  return installed ? updateKVBContinuousEditingFilesLegacy(project, options, installed) : ok(undefined)
}

function endSession({ audioModel, metadata, fileOnDisk }: VerboloProject): void {
  // Without a file of its own, a project has been read from a backup, or from what somebody has sent: the map that it
  // names may be any other program's file.
  const ownMap = fileOnDisk && metadata.getKVBSessionMapPath()
  try {
    audioModel.terminateKVBSession(ownMap || getGlobalSessionMapPath())
  } catch (error) {
    console.warn('The project is unlinked, but its entry stays in the session map', error)
  }
}
