import { err, ok } from 'neverthrow'
import { KelvistaVersionThreasholds } from '../../../foundation/constants'
import { isVersionGreaterOrEqual } from '../../../foundation/kelvistaVersions'
import type { FileVersion } from '../../../foundation/system/nodeShim'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { strings } from '../../../resources/strings'
import { createKelvistaExporter } from '../files/KelvistaExporter'
import { withSnapshot, writeProjectFile } from '../files/projectState'
import type { KelvistaSyncOptions } from '../options/KelvistaSyncOptions'
import { sendKelvistaSyncAnalyticsEvent } from '../sendKelvistaSyncAnalyticsEvent'
import { getGlobalSessionMapPath, updateSessionMap } from '../sessions/sessionMap'
import { reportSyncProgress, type SyncError, type Synced } from '../syncing'
import { confirmAudioOnly } from './confirmAudioOnly'
import { KelvistaProtocolVN } from './KelvistaProtocol'

/** The analytics hear of a session's first sync only. */
let previouslyExportedSessionId = ''

/** Brings the files of a linked project up to date after its save. */
export async function updateKVBContinuousEditingFilesLegacy(
  project: VerboloProject,
  options: KelvistaSyncOptions,
  installed: FileVersion,
): Promise<Synced> {
  reportSyncProgress(0)
  const { videoSyncExport } = KelvistaVersionThreasholds
  const visualIsSupported = isVersionGreaterOrEqual(installed, videoSyncExport)
  const { message, detail, syncAudio } = strings.exportKelvista.videoSyncSupportWarning
  const needsConsent = !visualIsSupported && project.audioModel.hasVisual
  if (needsConsent && !(await confirmAudioOnly(message, detail(videoSyncExport), syncAudio))) {
    return ok(reportSyncProgress(100))
  }

  let failure: SyncError = 'failedToSavePayloadFile'
  try {
    const protocol = new KelvistaProtocolVN(project, options, installed)
    const { files } = protocol
    const exporter = createKelvistaExporter(project, files.folder, { visualIsSupported })
    protocol.noteCaptions()
    await withSnapshot(project, async snapshot => {
      // Before the render: what is edited during that is neither synced nor saved.
      await writeProjectFile(project)
      failure = 'failedToSaveEditList'
      await files.prepareEditList(snapshot)
      reportSyncProgress(5)
      failure = 'failedToWriteMediaFile'
      if (!protocol.sendAssetVid)
        await exporter.write(snapshot, percent => reportSyncProgress(5 + 0.9 * percent))
      reportSyncProgress(95)
      failure = 'failedToSavePayloadFile'
      await protocol.writeProjectCopy(snapshot)
    })
    await protocol.writeLinkedPayload(exporter.mediaFile)
    failure = 'failedToSaveEditList'
    await files.publishEditList()
    failure = 'failedToUpdateSessionMap'
    await noteSession(project, protocol.projectCopy)
    return ok(reportSyncProgress(100))
  } catch (error) {
    console.error(error)
    return err(failure)
  }
}

async function noteSession(project: VerboloProject, projectCopy: string): Promise<void> {
  const sessionId = project.metadata.getMeta('kvbKelvistaSessionId')
  if (!sessionId) throw new Error('The project belongs to no session')
  const localMap = project.metadata.getKVBSessionMapPath()
  await updateSessionMap(sessionId, projectCopy, localMap || getGlobalSessionMapPath(), localMap !== '')
  if (sessionId === previouslyExportedSessionId) return
  previouslyExportedSessionId = sessionId
  sendKelvistaSyncAnalyticsEvent(project, 'sync')
}
