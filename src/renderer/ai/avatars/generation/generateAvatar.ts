/*
 * Turns an avatar order into a video file on disk. An attempt gets a request id, subscribes to the
 * hub with it, posts the order, waits for the hub to report a finished render, then looks up the
 * video's address and downloads it. The attempt is raced against the cancel token and repeated
 * once if the service has lost the generation. Refusals by the service travel as err results,
 * while other failures are thrown and end as 'unknown' or, after a cancel, 'canceled'.
 */
import { err, ok, type Result } from 'neverthrow'
import type { AvatarGenerationResponse } from '../../../../protocols/avatars'
import { extname } from '../../../foundation/system/files'
import { makeTemporaryFile } from '../../../foundation/system/temporaryFiles'
import {
  type CancelToken,
  raceWithCancellationToken,
  throwIfCanceled,
} from '../../../foundation/tasks/cancellation'
import type { AvatarServiceError } from '../AvatarServiceError'
import { AvatarServiceSignalR } from '../service/AvatarServiceSignalR'
import {
  type AvatarOrder,
  cancelAvatarVideo,
  generateDidAvatarVideo,
  generateRequestIdForAvatarGeneration,
  getGenerateAvatarVideoById,
} from '../service/avatarRequests'
import { downloadFile, withoutQuery } from '../service/downloadFile'
import { GenerationProgress } from './GenerationProgress'

type VideoFile = Result<string, AvatarServiceError>

/** Has the video made, under the progress modal. Gives a file in the temporary folder, which the caller removes. */
export async function generateAvatar(order: AvatarOrder, token: CancelToken): Promise<VideoFile> {
  if (token.aborted) return err('canceled')
  // There are at most two attempts: the first runs with triesLeft 1, the second with 0, and then
  // even a lost generation ends in 'unknown'.
  for (let triesLeft = 1; ; triesLeft--) {
    const generation = new Generation(token)
    try {
      // An err that run returns, such as 'rateLimited', leaves the loop here. Only something
      // thrown reaches the catch and can lead to another attempt.
      return await raceWithCancellationToken(generation.run(order), () => generation.cancelAtService(), token)
    } catch (error) {
      // Reads the token instead of the error, so whatever a cancel causes to be thrown counts as
      // 'canceled' and isn't logged as a failure.
      if (token.aborted) return err('canceled')
      console.error('Failed to generate avatar. Error: ', error)
      if (!generation.isLost || triesLeft === 0) return err('unknown')
    } finally {
      // Runs before a second attempt starts as well as before each return. Disconnecting also
      // settles the hub's wait, so an abandoned run doesn't hang on it.
      generation.end()
    }
  }
}

/** After a cancel its steps run on unheard, while the next generation may have begun: it shares nothing with that. */
class Generation {
  private readonly token: CancelToken
  private readonly progress = new GenerationProgress()
  private readonly hub = new AvatarServiceSignalR()
  /**
   * Undefined until the service has handed it out; before that, cancelAtService has nothing to
   * name and does nothing.
   */
  private requestId: string | undefined
  private traceParent: string | undefined

  constructor(token: CancelToken) {
    this.token = token
  }

  async run(order: AvatarOrder): Promise<VideoFile> {
    const { provider } = order.options
    if (provider !== 'did') throw new Error(`Unsupported avatar provider: ${provider}`)
    const requestId = await generateRequestIdForAvatarGeneration()
    if (requestId.isErr()) return requestId
    this.requestId = requestId.value
    throwIfCanceled(this.token)

    // Has to come before the order is posted, or the events of a quick generation could be missed.
    // The hub keeps an early outcome until it is asked for.
    await this.hub.connectAndSubscribe(requestId.value)
    throwIfCanceled(this.token)

    const answer = await generateDidAvatarVideo(order, requestId.value)
    // Stored before the token is looked at, because the cancel just below passes it on.
    if (answer.isOk()) this.traceParent = answer.value.traceParent
    if (this.token.aborted) {
      // The first cancel may have overtaken the order.
      await this.cancelAtService()
      return err('canceled')
    }
    if (answer.isErr()) return err(answer.error)
    if (!answer.value.id) throw new Error('No video id returned.')

    return ok(await this.getCompletedVideoUrl(answer.value))
  }

  get isLost(): boolean {
    return this.hub.isGenerationLost
  }

  async cancelAtService(): Promise<void> {
    if (!this.requestId) return
    console.info(`Canceling avatar video ${this.requestId}`)
    await cancelAvatarVideo(this.requestId, this.traceParent)
  }

  end(): void {
    this.progress.hide()
    void this.hub.disconnect()
  }

  /** Gives the path of the downloaded file. */
  private async getCompletedVideoUrl(answer: AvatarGenerationResponse): Promise<string> {
    const videoUrl = await this.waitForVideoGeneration(answer)
    this.progress.fill()
    // The query goes first so that it can't end up in the extension: clip.webm?x=1 is read as
    // clip.webm.
    const path = await makeTemporaryFile(crypto.randomUUID() + extname(withoutQuery(videoUrl)))
    await downloadFile(videoUrl, path, this.token)
    return path
  }

  private async waitForVideoGeneration(answer: AvatarGenerationResponse): Promise<string> {
    this.progress.startProgressTracking(Date.parse(answer.estimatedCompleteDate))
    // Updates that arrive before this assignment are logged by the hub but not shown.
    this.hub.onProgressUpdate = update => this.progress.onProgressUpdate(update)
    const renderId = await this.hub.waitForCompletion()
    // The wait also ends with an err when the connection is closed, so an ended generation stops
    // here and downloads nothing.
    if (renderId.isErr()) throw new Error(`Error while waiting for video generation: ${renderId.error}`)
    return checkForVideoUrl(renderId.value, this.traceParent)
  }
}

/** Asks once: the hub has said that the video is there. */
async function checkForVideoUrl(renderId: string, traceParent?: string): Promise<string> {
  const answer = await getGenerateAvatarVideoById(renderId, traceParent)
  if (answer.isErr()) throw new Error('Failed to get avatar video by id.')
  const { status, videoUrl } = answer.value
  // A status other than 'Completed' is treated as an error, not as a reason to ask again later.
  if (status !== 'Completed' || !videoUrl)
    throw new Error(`Failed to get video url. The status is ${status}.`)
  console.info(`Video generated at: ${withoutQuery(videoUrl)}`)
  return videoUrl
}
