import type { Seconds } from '../../../../engine/times'
import { type JobResult, type JobStatus, jobStatuses } from '../../../../protocols/captionService'
import { Settings } from '../../settings/Settings'
import { type CancelToken, onCancel } from '../../tasks/cancellation'
import { getErrorFromUnknown, UserCanceledError } from '../../tasks/errors'
import { Owner } from '../../tasks/Owner'
import { captionService, type JobType } from './captionService'

const POLL_INTERVAL_MS = 2000
const MOST_POLLING_ERRORS = 3

/** In milliseconds. */
const timeLimits = {
  transcription: { base: 60_000, forEachSecondOfSound: 0.46842717391304356 },
  alignment: { base: 90_000, forEachSecondOfSound: 600 },
}

/** The service has given the job up. */
export class CaptionJobError extends Error {
  readonly status: string
  /** For the user, where the service tells one. */
  readonly reason: string | undefined

  constructor({ status, message }: JobStatus) {
    super(message ?? `The caption service ended the job with the status "${status}"`)
    this.status = status
    this.reason = message
  }
}

/** The time limit is for a job that hangs, not for a long one: it starts again whenever the job's status changes. */
export async function waitForCaptionServiceResultsWithTimeout(
  jobType: JobType,
  jobId: string,
  token: CancelToken,
  duration: Seconds,
  limit = timeLimits[jobType].base + duration * timeLimits[jobType].forEachSecondOfSound,
  onHeard?: (seconds: Seconds) => void,
): Promise<JobResult> {
  console.info(`Waiting for ${jobType} results for CaptionJobId ${jobId} with timeout of ${limit}ms`)
  await waitForCompletion(jobType, jobId, token, limit, onHeard)
  return captionService.getJobFile(jobType, jobId, token)
}

function waitForCompletion(
  jobType: JobType,
  jobId: string,
  token: CancelToken,
  limit: number,
  onHeard?: (seconds: Seconds) => void,
) {
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const polling = new AbortController()
  /** Since the status has changed, by the sum of the intervals: this page may sleep, and the service with it. */
  let silence = 0
  let lastStatus: string | undefined
  let errorCount = 0

  function onStatus(answer: JobStatus) {
    const { status } = answer
    errorCount = 0
    if (status === jobStatuses.completed) return resolve()
    if (status === jobStatuses.error || status === jobStatuses.deleted)
      return reject(new CaptionJobError(answer))
    if (answer.heard !== undefined) onHeard?.(answer.heard)
    if (status === lastStatus) return
    lastStatus = status
    silence = 0
  }

  function onFailure(error: unknown) {
    if (++errorCount < MOST_POLLING_ERRORS) return
    const { message } = getErrorFromUnknown(error)
    reject(new Error(`Exceeded maximum polling errors for caption service job, reason: ${message}`))
  }

  const owned = new Owner()
  owned.add(() => polling.abort(UserCanceledError))
  owned.add(onCancel(token, () => reject(UserCanceledError)))
  const hangs =
    jobType === 'alignment' ? Settings.debugForceHangOnAligner : Settings.debugForceHangOnTranscribe
  // On time even while an earlier poll is being retried: the service drops a job that nobody asks about.
  const polls = setInterval(() => {
    silence += POLL_INTERVAL_MS
    if (silence >= limit) reject(new Error(`${jobType} timed out while waiting for Caption Service results.`))
    else if (!hangs) captionService.getJobStatus(jobId, polling.signal).then(onStatus, onFailure)
  }, POLL_INTERVAL_MS)
  owned.add(() => clearInterval(polls))
  return promise.finally(() => owned.dispose())
}
