import { randomUUID } from 'node:crypto'
import { type JobResult, type JobStatus, jobStatuses } from '../../../protocols/captionService'
import { Expiry } from '../../frame/Expiry'
import { Refusal } from '../../frame/Refusal'

/** No request ends a job. A client that has cancelled just stops asking, which it otherwise does every 2 seconds. */
const DROPPED_AFTER_MILLISECONDS = 15_000

type JobWork = (signal: AbortSignal, onAdvance: (heard?: number) => void) => Promise<JobResult>

interface Job {
  readonly cancellation: AbortController
  readonly expiry: Expiry
  /** See `JobStatus`. */
  heard?: number
  result?: JobResult
  failure?: string
}

/** The jobs that somebody still asks about. All run at once, and take turns stretch by stretch. */
export class Jobs {
  private readonly jobs = new Map<string, Job>()
  /**
   * A client gives up on a job whose status stays the same for a minute. The steps of all jobs count, so that it also
   * changes for one that waits for the others, and stays the same only when the work really hangs.
   */
  private steps = 0

  start(work: JobWork): string {
    const id = randomUUID()
    const job: Job = {
      cancellation: new AbortController(),
      expiry: new Expiry(DROPPED_AFTER_MILLISECONDS, () => this.drop(id)),
    }
    this.jobs.set(id, job)
    const onAdvance = (heard = job.heard) => {
      this.steps++
      job.heard = heard
    }
    work(job.cancellation.signal, onAdvance).then(
      result => Object.assign(job, { result }),
      (error: Error) => Object.assign(job, { failure: error.message }),
    )
    return id
  }

  statusOf(id: string): JobStatus {
    const job = this.jobs.get(id)
    // Not an error status: the client would ask again for half a minute before it starts the job anew.
    if (!job) return { status: jobStatuses.deleted, message: 'The transcription service was interrupted.' }
    job.expiry.renew()
    if (job.failure !== undefined) return { status: jobStatuses.error, message: job.failure }
    if (job.result) return { status: jobStatuses.completed }
    return { status: `Running, step ${this.steps}`, heard: job.heard }
  }

  takeResult(id: string): JobResult {
    const result = this.jobs.get(id)?.result
    if (!result) throw new Refusal(404, 'There is no such result.')
    this.drop(id)
    return result
  }

  private drop(id: string) {
    const job = this.jobs.get(id)!
    this.jobs.delete(id)
    job.expiry.cancel()
    job.cancellation.abort()
  }
}
