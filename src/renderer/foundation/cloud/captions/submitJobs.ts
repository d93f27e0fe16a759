import {
  ALIGNMENT_JOB_LABEL,
  TRANSCRIPTION_JOB_LABEL,
  type UploadedChunk,
} from '../../../../protocols/captionService'
import { channelFeatures } from '../../settings/featureSwitches'
import { Settings } from '../../settings/Settings'
import type { CancelToken } from '../../tasks/cancellation'
import { sleep } from '../../tasks/scheduling'
import { captionService } from './captionService'

/** The first multiple of 4096 above ten million. */
const CHUNK_BYTES = 10_002_432
const DELAY_BETWEEN_CHUNK_UPLOADS_MS = 50

/** Gives the file's place in the service's storage. An empty file is one empty chunk. */
export async function uploadToCaptionServiceInChunks(
  file: Blob,
  extension: string,
  configurationId: string,
  token: CancelToken,
): Promise<string> {
  const upload = await captionService.createFileForChunkedUpload(`file.${extension}`, configurationId, token)
  const count = Math.max(1, Math.ceil(file.size / CHUNK_BYTES))
  console.info(`Uploading ${file.size} bytes in ${count} chunks`)
  const chunks: UploadedChunk[] = []
  for (let number = 1; number <= count; number++) {
    const chunk = file.slice((number - 1) * CHUNK_BYTES, number * CHUNK_BYTES)
    chunks.push(await captionService.uploadFileChunk(chunk, number, upload.externalUploadId, token))
    await sleep(DELAY_BETWEEN_CHUNK_UPLOADS_MS)
  }
  await captionService.completeFileForChunkedUpload(upload.externalUploadId, chunks, token)
  return upload.storageFileLocation
}

/** Gives the id of the job that recognises the sound. */
export async function uploadAndSubmitCaptionJob(opus: Blob, language: string, token: CancelToken) {
  const configurationId = Settings.deepgramTranscriptionConfigurationId
  const storageFileLocation = await uploadToCaptionServiceInChunks(opus, 'opus', configurationId, token)
  const job = { storageFileLocation, language, label: TRANSCRIPTION_JOB_LABEL, configurationId }
  return captionService.createJobFromExistingCloudFile(job, token)
}

export async function uploadAndSubmitAlignmentCaptionJob(
  opus: Blob,
  textGrid: Blob,
  language: string,
  token: CancelToken,
) {
  const configurationId = getAlignmentConfigurationId()
  const job = {
    storageFileLocation: await uploadToCaptionServiceInChunks(opus, 'opus', configurationId, token),
    supportingStorageFileLocation: await uploadToCaptionServiceInChunks(
      textGrid,
      'textgrid',
      configurationId,
      token,
    ),
    language,
    label: ALIGNMENT_JOB_LABEL,
    configurationId,
  }
  return { captionJobId: await captionService.createJobFromExistingCloudFile(job, token), configurationId }
}

function getAlignmentConfigurationId(): string {
  const usesTfa = channelFeatures.useTfaInsteadOfMfaInCaptionService
  console.info(`Using ${usesTfa ? 'TFA' : 'MFA'} configurationId for alignment job`)
  return usesTfa ? Settings.alignerServiceTfaConfigurationId : Settings.alignerServiceMfaConfigurationId
}
