import { sendInitSyncToKelvista, sendToKelvista } from '../../export/kelvista/legacy/legacyHandOver'
import {
  sendInitLocalSyncToKelvistaV4,
  sendToKelvistaClipBinV4,
} from '../../export/kelvista/localSession/localHandOver'
import { type HandOverRequest, reportHandOverFailure } from '../../export/kelvista/runHandOver'
import { getKelvistaInstallStatusWithErrorDialog } from '../../export/kelvista/useKelvistaInstallStatusStore'
import { KelvistaVersionThreasholds } from '../../foundation/constants'
import { showErrorDialog, showMessageBox } from '../../foundation/dialogs/nativeDialogs'
import {
  doesKelvistaVersionSupportExport,
  getKelvistaProtocolVersion,
  getKelvistaVersionNeededForExport,
} from '../../foundation/kelvistaVersions'
import { getTemporaryRecordingFullPath } from '../../foundation/settings/defaultFolders'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { join, makeDirectory, mkdtemp, removeDirectory, shortenFileName } from '../../foundation/system/files'
import type { FileVersion } from '../../foundation/system/nodeShim'
import { toFileName } from '../../model/project/files/backupFiles'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'
import type { Saving } from '../files/Saving'

/** The video editor puts the folder deep into its own, and paths can't be of any length. */
const LONGEST_FOLDER_NAME = 10

export interface HandOverHost {
  readonly project: VerboloProject
  readonly saving: Pick<Saving, 'saveAsWithTarget' | 'saveOrSaveAs' | 'saveProject' | 'whenSaved'>
  readonly kelvista: { initKvbRegistry(): void }
}

/** Chooses the way by which the project goes to the installed video editor. Never fails. */
export async function exportToKelvista(editor: HandOverHost, request: HandOverRequest): Promise<void> {
  try {
    const installed = await getKelvistaInstallStatusWithErrorDialog()
    if (!installed || !(await checkVersion(installed))) return
    // A running sync writes some of the same files.
    await editor.saving.whenSaved()
    if (request.stopped.aborted) return
    if (channelFeatures.localSessionMap) await exportByLocalSession(editor, request)
    else await exportByLegacyProtocol(editor, request, installed)
  } catch (error) {
    await reportHandOverFailure(error)
  }
}

async function checkVersion(installed: FileVersion): Promise<boolean> {
  if (doesKelvistaVersionSupportExport(installed)) return true
  const needed = getKelvistaVersionNeededForExport(installed)
  console.error('This Kelvista can’t take an export', { installed, needed })
  const { title, messageTemplate } =
    strings.errorMessage.kelvistaSyncError.kelvistaVersionDoesNotSupportExport
  await showErrorDialog(messageTemplate(needed), title)
  return false
}

async function exportByLegacyProtocol(
  editor: HandOverHost,
  request: HandOverRequest,
  installed: FileVersion,
) {
  if (!(await saveForKelvistaExport(editor)) || request.stopped.aborted) return
  const version = getKelvistaProtocolVersion(installed)
  const canLink = version === 'v3' && installed.major >= KelvistaVersionThreasholds.initSync.major
  if (canLink && request.options.action === 'send-to-timeline')
    await sendInitSyncToKelvista(request, installed)
  else await sendToKelvista(request, version, installed)
}

async function saveForKelvistaExport({ project, saving }: HandOverHost): Promise<boolean> {
  if (project.fileOnDisk && !project.isDirty()) return true
  const message = strings.warnSaveProjectBeforeExportToKelvista
  const buttons = [strings.cancel, strings.save]
  const { response } = await showMessageBox({ message, buttons, cancelId: 0, defaultId: 1 })
  return buttons[response] === strings.save && saving.saveOrSaveAs()
}

async function exportByLocalSession(editor: HandOverHost, { options, ...rest }: HandOverRequest) {
  const destinationProject = options.destinationProject === 'new' ? 'new' : 'currentlyOpen'
  const request: HandOverRequest = { ...rest, options: { ...options, destinationProject } }
  if (options.action !== 'send-to-timeline') return sendToKelvistaClipBinV4(request)
  if (!(await saveForLocalSession(editor)) || request.stopped.aborted) return
  editor.kelvista.initKvbRegistry()
  await sendInitLocalSyncToKelvistaV4(request)
}

/** The video editor takes the project's folder away, so it gets a copy. False after a failure that has been shown. */
async function saveForLocalSession({ project, saving }: HandOverHost): Promise<boolean> {
  if (project.fileOnDisk) {
    const written = await saving.saveProject('none')
    if (written.isErr()) throw written.error.innerError ?? new Error(written.error.message)
  }
  const recordings = await getTemporaryRecordingFullPath()
  if (recordings.isErr())
    throw new Error('Failed to get temporary recordings directory', { cause: recordings.error })
  await makeDirectory(recordings.value)
  const parent = await mkdtemp(join(recordings.value, 'export-'))
  const name = toFileName(shortenFileName(project.name ?? '', LONGEST_FOLDER_NAME)) || 'Untitled'
  if (await saving.saveAsWithTarget(join(parent, name))) return true
  await removeDirectory(parent, false, true)
  return false
}
