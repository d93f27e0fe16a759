import {
  type CreatedJob,
  captionPaths,
  chunkFields,
  directUploadFields,
  type JobResult,
  type JobStatus,
  type NewJob,
  type NewUpload,
  type Upload,
  type UploadCompletion,
  type UploadedChunk,
} from '../../../../protocols/captionService'
import { Settings } from '../../settings/Settings'
import type { CancelToken } from '../../tasks/cancellation'
import { getProductInfoHeader } from '../productInfo'
import {
  getWithNvxAuthTokenWithRetries,
  postFormWithNvxAuthTokenWithRetries,
  postWithNvxAuthTokenWithRetries,
} from '../retriedRequests'

export type JobType = 'transcription' | 'alignment'

/** A job without the places of its files. */
type JobOrder = Pick<NewJob, 'language' | 'label' | 'configurationId'>

const CHUNK_TIMEOUT_MS = 30_000
/** A second of sound at 128 kbit/s, over a line of half a megabyte a second. */
const UPLOAD_MS_PER_SECOND_OF_SOUND = 32
const resultFormats = {
  transcription: 'application/json+per-word-raw',
  alignment: 'application/json+per-word-aligned',
}

const addressOf = (path: string) => Settings.captionServiceBaseUrl + path

async function answerOf<Body>(request: Promise<Body | null>): Promise<Body> {
  const answer = await request
  if (answer === null) throw new Error('Invalid response from caption service. Response: null')
  return answer
}

const post = <Body>(path: string, body: unknown, abortSignal: CancelToken) =>
  answerOf(
    postWithNvxAuthTokenWithRetries<Body>(addressOf(path), body, {
      headers: getProductInfoHeader(),
      abortSignal,
    }),
  )

/** The single requests. Each is retried, and fails with `UserCanceledError` as soon as its token is cancelled. */
export const captionService = {
  async createFileForChunkedUpload(FileName: string, ConfigurationId: string, token: CancelToken) {
    const upload = await post<Upload>(
      captionPaths.uploads,
      { FileName, ConfigurationId } satisfies NewUpload,
      token,
    )
    console.info(`Created file for chunked uploads. ${describe(upload)}`)
    return upload
  },

  uploadFileChunk(chunk: Blob, chunkNumber: number, uploadId: string, abortSignal: CancelToken) {
    const form = new FormData()
    form.append(chunkFields.number, String(chunkNumber))
    form.append(chunkFields.data, chunk, `inputchunk_${chunkNumber}`)
    const options = { headers: getProductInfoHeader(), timeout: CHUNK_TIMEOUT_MS, abortSignal }
    return answerOf(
      postFormWithNvxAuthTokenWithRetries<UploadedChunk>(
        addressOf(captionPaths.chunks(uploadId)),
        form,
        options,
      ),
    )
  },

  async completeFileForChunkedUpload(uploadId: string, ExpectedChunks: UploadedChunk[], token: CancelToken) {
    const completion: UploadCompletion = { ExpectedChunks }
    const upload = await post<Upload>(captionPaths.upload(uploadId), completion, token)
    console.info(`Completed chunked upload. ${describe(upload)}`)
  },

  /** Gives the job's id. */
  async createJobFromExistingCloudFile(job: Omit<NewJob, 'vendorTrainingOptIn'>, token: CancelToken) {
    const request: NewJob = { ...job, vendorTrainingOptIn: false }
    const { id } = await post<CreatedJob>(captionPaths.jobs, request, token)
    console.info(
      `File submitted to Caption Service for processing with an existing upload. CaptionJobId: ${id}`,
    )
    return id
  },

  /** For short sound, which needs no chunks. `duration` is in seconds. Gives the job's id. */
  async createJobWithUpload(
    job: JobOrder,
    audio: Blob,
    duration: number,
    token: CancelToken,
    textGrid?: Blob,
  ) {
    const id = await submitCaptionJobWithTimeout(
      createCaptionJobFormData(job, audio, textGrid),
      duration,
      token,
    )
    console.info(`File submitted to Caption Service for processing with a new upload. CaptionJobId: ${id}`)
    return id
  },

  getJobStatus: (jobId: string, abortSignal: CancelToken) =>
    answerOf(
      getWithNvxAuthTokenWithRetries<JobStatus>(addressOf(captionPaths.jobStatus(jobId)), { abortSignal }),
    ),

  getJobFile(jobType: JobType, jobId: string, abortSignal: CancelToken) {
    const options = { headers: { accept: resultFormats[jobType] }, abortSignal }
    return answerOf(
      getWithNvxAuthTokenWithRetries<JobResult>(addressOf(captionPaths.jobFile(jobId)), options),
    )
  },
}

function createCaptionJobFormData(
  { configurationId, label, language }: JobOrder,
  audio: Blob,
  textGrid?: Blob,
) {
  const form = new FormData()
  const makeName = (extension: string) => `verbolo_${label}_${crypto.randomUUID()}.${extension}`
  form.append(directUploadFields.audio, audio, makeName('wav'))
  if (textGrid) form.append(directUploadFields.supporting, textGrid, makeName('textgrid'))
  const texts = { configurationId, label, language, vendorTrainingOptIn: 'false' }
  for (const [name, text] of Object.entries(texts)) form.append(name, text)
  return form
}

async function submitCaptionJobWithTimeout(form: FormData, duration: number, abortSignal: CancelToken) {
  const timeout = Math.max(CHUNK_TIMEOUT_MS, duration * UPLOAD_MS_PER_SECOND_OF_SOUND)
  const options = { headers: getProductInfoHeader(), timeout, abortSignal }
  const answer = await postFormWithNvxAuthTokenWithRetries<Partial<CreatedJob>>(
    addressOf(captionPaths.directUpload),
    form,
    options,
  )
  if (!answer?.id)
    throw new Error(`Invalid response from caption service. Response: ${JSON.stringify(answer)}`)
  return answer.id
}

const describe = (upload: Upload) =>
  `UploadId: ${upload.externalUploadId}, StorageFileLocation: ${upload.storageFileLocation}`
