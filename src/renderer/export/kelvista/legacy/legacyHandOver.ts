import { verbolo_analytics_default } from '../../../foundation/cloud/verboloAnalytics'
import { KelvistaVersionThreasholds } from '../../../foundation/constants'
import type { LegacyProtocolVersion } from '../../../foundation/kelvistaVersions'
import { getFileNameWithoutExtension } from '../../../foundation/system/files'
import type { FileVersion } from '../../../foundation/system/nodeShim'
import { strings } from '../../../resources/strings'
import { createKelvistaExporter } from '../files/KelvistaExporter'
import { writeProjectFile } from '../files/projectState'
import { openKelvistaUrl } from '../kelvistaUrl'
import { beginSession, type HandOverRequest, makeWayForKelvista, runHandOver } from '../runHandOver'
import { sendKelvistaSyncAnalyticsEvent } from '../sendKelvistaSyncAnalyticsEvent'
import { getGlobalSessionMapPath, updateSessionMap } from '../sessions/sessionMap'
import { confirmAudioOnly } from './confirmAudioOnly'
import { KelvistaProtocolVN, sendByProtocolV1 } from './KelvistaProtocol'

/** Links a saved project where it lies, through the machine-wide session map. */
export function sendInitSyncToKelvista(request: HandOverRequest, installed: FileVersion): Promise<void> {
  const { project, options } = request
  return runHandOver(request, async (exportFolder, render) => {
    const protocol = new KelvistaProtocolVN(project, options, installed)
    const exporter = createKelvistaExporter(project, exportFolder, { isOriginal: true })
    const { mediaFile } = exporter
    project.metadata.addMeta({ kvbOriginalName: getFileNameWithoutExtension(mediaFile) })
    const sessionId = await beginSession(project)
    await protocol.files.prepareEditList(project.audioModel)
    protocol.noteCaptions()
    if (!protocol.sendAssetVid) await render(exporter)

    await protocol.writeProjectCopy(project.audioModel)
    const protocolDataPath = await protocol.writeProtocolData(mediaFile)
    await protocol.writeLinkedPayload(mediaFile)
    await protocol.files.publishEditList()
    await updateSessionMap(sessionId, protocol.projectCopy, getGlobalSessionMapPath())
    await writeProjectFile(project)
    openKelvistaUrl({ protocolDataPath }, 'v3')
    makeWayForKelvista()
  })
}

/** Sends a saved project once. */
export async function sendToKelvista(
  request: HandOverRequest,
  version: LegacyProtocolVersion,
  installed: FileVersion,
): Promise<void> {
  const { project, options } = request
  const visualIsSupported = version === 'v3' || options.action === 'send-to-media-bin'
  if (!visualIsSupported && project.audioModel.hasVisual) {
    const { message, detail, sendAudio } = strings.exportKelvista.videoSupportWarning
    if (!(await confirmAudioOnly(message, detail(KelvistaVersionThreasholds.videoExport), sendAudio))) return
  }
  await runHandOver(request, async (exportFolder, render) => {
    const exporter = createKelvistaExporter(project, exportFolder, { visualIsSupported })
    if (version === 'v1') {
      await render(exporter)
      sendByProtocolV1(project, exporter.mediaFile, options)
    } else {
      const protocol = new KelvistaProtocolVN(project, options, installed)
      if (!protocol.sendAssetVid) await render(exporter)
      protocol.noteCaptions()
      await protocol.writeProjectCopy(project.audioModel)
      const protocolDataPath = await protocol.writeProtocolData(exporter.mediaFile)
      await writeProjectFile(project)
      openKelvistaUrl({ protocolDataPath }, version)
    }
    makeWayForKelvista()
    sendKelvistaSyncAnalyticsEvent(project, 'export')
    if (options.captionsType === 'syncNoCaptions') return
    const type = options.captionsType === 'syncDefaultCaptions' ? 'closed' : 'dynamic'
    verbolo_analytics_default.captionsAdded({ type })
  })
}
