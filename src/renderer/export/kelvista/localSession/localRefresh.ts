import { err, ok } from 'neverthrow'
import { warnIfLinkedFile } from '../../../foundation/system/files'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { createKelvistaExporter } from '../files/KelvistaExporter'
import { LinkedFiles } from '../files/LinkedFiles'
import { withSnapshot } from '../files/projectState'
import type { KelvistaSyncOptions } from '../options/KelvistaSyncOptions'
import { updateSessionMap } from '../sessions/sessionMap'
import { reportSyncProgress, type SyncError, type Synced } from '../syncing'
import { LocationWatch } from './LocationWatch'
import { SessionFiles } from './SessionFiles'

/** Brings the files of a local session up to date after a save, which has just written the project file itself. */
export async function updateKVBContinuousEditingFilesV4(
  project: VerboloProject,
  options: KelvistaSyncOptions,
): Promise<Synced> {
  const sessionId = project.metadata.getMeta('kvbKelvistaSessionId')
  const sessionMap = project.metadata.getKVBSessionMapPath()
  if (!sessionId || !sessionMap || !project.fileOnDisk) return err('failedToSavePayloadFile')
  const watch = new LocationWatch(project)
  const linked = new LinkedFiles(project)
  const exporter = createKelvistaExporter(project, linked.folder)
  const files = new SessionFiles(project, linked, exporter, options)

  let failure: SyncError = 'failedToSaveEditList'
  const beginStep = async (itsFailure: SyncError) => {
    await watch.throwIfChanged()
    failure = itsFailure
  }
  try {
    await withSnapshot(project, async snapshot => {
      await beginStep('failedToSaveEditList')
      await linked.prepareEditList(snapshot)
      await beginStep('failedToWriteMediaFile')
      if (files.sendsAsset) await linked.writeAsset(snapshot)
      else await exporter.write(snapshot, watch.reportProgress, watch.token)
      await beginStep('failedToSavePayloadFile')
      await linked.writeBackwardCompatibleCopy(snapshot)
      await files.writeTranscriptFile()
      await files.writeCaptionsFile()
    })
    await beginStep('failedToUpdateSessionMap')
    await files.writeContinuousSyncPayload(sessionId)
    await updateSessionMap(sessionId, linked.payloadFile, sessionMap, true)
    // Last of all: a new list tells the video editor that the rest is there.
    await beginStep('failedToSaveEditList')
    await linked.publishEditList()
  } catch (error) {
    console.warn(error)
    return err(
      watch.token.aborted || (await watch.didChange()) ? 'projectLocationChangedDuringSync' : failure,
    )
  }

  const { projectFile, backwardCompatibleFile, payloadFile, editListFile } = linked
  const { mediaFile, transcriptFile, captionsFile } = files
  const written = [projectFile, backwardCompatibleFile, payloadFile, editListFile, sessionMap]
  await Promise.all(
    [...written, mediaFile, transcriptFile, captionsFile].filter(Boolean).map(warnIfLinkedFile),
  )
  return ok(reportSyncProgress(100))
}
