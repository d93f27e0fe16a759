/*
 * Holds the HTTP requests to the avatar service: listing actors, getting a request id, ordering a
 * video, looking it up and cancelling it. A request id is obtained first and goes into the order's
 * form, and the same id later names the generation to cancel. The order's answer supplies the
 * trace parent for later calls. Failures are logged and turned into err values or, for a cancel,
 * only logged, so callers branch on results and need no catch for a failed request.
 */
import { err, ok, type Result } from 'neverthrow'
import type { Seconds } from '../../../../engine/times'
import {
  type ActorList,
  type AvatarActor,
  type AvatarGenerationResponse,
  type AvatarProviderStatus,
  type AvatarVideoStatus,
  avatarPaths,
  defaultAvatarOutputResolution,
} from '../../../../protocols/avatars'
import { ResponseError } from '../../../foundation/cloud/http'
import { http_service_default as http } from '../../../foundation/cloud/httpService'
import { buildRequestUrl, createUrlSearchParams } from '../../../foundation/cloud/requestUrl'
import { generateAvatarTimeoutMs, statusCodes } from '../../../foundation/constants'
import { Settings } from '../../../foundation/settings/Settings'
import { takeGoodParts } from '../../../foundation/values/takeGoodParts'
import type { AvatarProviderOptions } from '../../../model/transcript/sections/ScriptSection'
import type { AvatarServiceError } from '../AvatarServiceError'
import { isActiveProviderStatus } from '../supportedAvatarProviders'

/**
 * The promise is meant to resolve either way: what goes wrong arrives as the err side, not as a
 * rejection.
 */
type Answer<Value> = Promise<Result<Value, AvatarServiceError>>

interface ActorCatalog {
  readonly actors: readonly AvatarActor[]
  readonly providerStatuses: readonly AvatarProviderStatus[]
}

/** What a video is made of. */
export interface AvatarOrder {
  readonly actor: AvatarActor
  readonly options: AvatarProviderOptions
  /** WAV. */
  readonly audioFile: Blob
  /**
   * Sent as the length of the audio file, in the form's AudioFileDurationSeconds.
   */
  readonly wholeSeconds: Seconds
  readonly transparent: boolean
}

/**
 * Reads the base address from Settings at each call, so no address is fixed when the module loads.
 */
export const getAvatarServiceUrl = (path: string, query?: URLSearchParams) =>
  buildRequestUrl(path, Settings.avatarServiceBaseUrl, query)

/**
 * Undefined for errors that carry no HTTP status, such as a broken connection. These match none of
 * the status codes compared below and end as 'unknown'.
 */
const statusOf = (error: unknown) => (error instanceof ResponseError ? error.status : undefined)

/** Anything else would end the page that draws it. */
const drawableActor = { id: '', name: '', provider: '', previewVideoPath: '', attributes: { version: '' } }

/**
 * An ok catalog holds at least one actor; an absent list and an empty one both give
 * 'noActorsFound'. Statuses of providers that aren't supported are dropped, and a missing status
 * list becomes an empty one.
 */
export async function getActors(providers: readonly string[]): Answer<ActorCatalog> {
  try {
    const url = getAvatarServiceUrl(avatarPaths.actors, createUrlSearchParams({ providers }))
    const list = await http.getWithNvxAuthToken<ActorList>(url)
    const actors = takeGoodParts<AvatarActor[]>(list?.items, [drawableActor])
    if (!list || !actors?.length) return err('noActorsFound')
    return ok({
      actors,
      providerStatuses: (list.providerStatuses ?? []).filter(isActiveProviderStatus),
    })
  } catch (error) {
    // Tested before the logging, so a ban is returned without an error in the log.
    if (statusOf(error) === statusCodes.forbidden) return err('banned')
    console.error('Failed retrieving all actors. Error: ', error)
    return err('unknown')
  }
}

export async function generateRequestIdForAvatarGeneration(): Answer<string> {
  try {
    const answer = await http.getWithNvxAuthToken<{ requestId?: string }>(
      getAvatarServiceUrl(avatarPaths.requestId),
    )
    // An answer without an id counts as a failure, since neither the subscription nor a cancel
    // could do without it.
    if (answer?.requestId) return ok(answer.requestId)
    console.error('Failed to generate request ID for avatar generation. No requestId in response.')
    return err('unknown')
  } catch (error) {
    console.error('Failed to generate request ID for avatar generation.', error)
    return err(statusOf(error) === statusCodes.forbidden ? 'banned' : 'unknown')
  }
}

/**
 * Builds the complete form for a 'did' order and posts it. The provider isn't checked here;
 * Generation.run does that before it calls.
 */
export function generateDidAvatarVideo(
  order: AvatarOrder,
  requestId: string,
): Answer<AvatarGenerationResponse> {
  const { actor, options, transparent } = order
  const form = buildBaseAvatarFormData(order, requestId)
  form.append('Version', actor.attributes.version)
  // The resolution is sent with every order, with the default filling in when the options name
  // none, unlike the optional fields below.
  form.append('OutputResolution', options.outputResolution ?? defaultAvatarOutputResolution)
  appendIfDefined(form, 'StyleId', options.styleId)
  appendIfDefined(form, 'BackgroundColor', options.backgroundColor)
  appendIfDefined(form, 'BackgroundSourceUrl', options.backgroundSourceUrl)
  // Form fields are text, so the flag goes out as "true" or "false".
  form.append('Transparent', String(transparent))
  // The container follows from the flag: a transparent video is ordered as webm, an opaque one as
  // mp4. The two fields must agree.
  form.append('OutputFormat', transparent ? 'webm' : 'mp4')
  return postAvatarFormData(avatarPaths.generate, form)
}

function buildBaseAvatarFormData({ actor, audioFile, wholeSeconds }: AvatarOrder, requestId: string) {
  const form = new FormData()
  // The random part gives each upload its own file name, even when the same audio is ordered
  // twice.
  form.append('AudioFile', audioFile, `audio_${crypto.randomUUID()}.wav`)
  form.append('ActorId', actor.id)
  form.append('RequestId', requestId)
  form.append('AudioFileDurationSeconds', String(wholeSeconds))
  return form
}

/**
 * Leaves out null and undefined, which FormData would otherwise send as the words "null" and
 * "undefined". Other strings, the empty one included, are sent as they are.
 */
function appendIfDefined(form: FormData, key: string, value: string | null | undefined): void {
  if (value !== undefined && value !== null) form.append(key, value)
}

/**
 * Posts with its own time limit and sorts failures by status: content too large gives
 * 'payloadTooLarge', too many requests gives 'rateLimited', the rest 'unknown'.
 */
async function postAvatarFormData(path: string, form: FormData): Answer<AvatarGenerationResponse> {
  try {
    const answer = await http.postFormWithNvxAuthToken<AvatarGenerationResponse>(
      getAvatarServiceUrl(path),
      form,
      {
        timeout: generateAvatarTimeoutMs,
      },
    )
    // A request that succeeds over HTTP can still carry the status 'Failure' in its body, so both
    // the presence of the answer and its status are tested.
    if (answer && answer.status !== 'Failure') return ok(answer)
    console.error(`Failed to generate avatar video. Response status: ${answer?.status}`)
    return err('unknown')
  } catch (error) {
    console.error('Failed generating avatar video. ', error)
    if (statusOf(error) === statusCodes.contentTooLarge) return err('payloadTooLarge')
    return err(statusOf(error) === statusCodes.tooManyRequests ? 'rateLimited' : 'unknown')
  }
}

/**
 * An ok answer means only that the status isn't 'Failure'. The video may still be unfinished, so
 * the caller has to check the status and the address.
 */
export async function getGenerateAvatarVideoById(
  id: string,
  traceParent?: string,
): Answer<AvatarVideoStatus> {
  try {
    // Encoding keeps the id within one segment of the path: "a/b" becomes "a%2Fb".
    const url = getAvatarServiceUrl(avatarPaths.video(encodeURIComponent(id)))
    const answer = await http.getWithNvxAuthToken<AvatarVideoStatus>(url, tracedBy(traceParent))
    if (answer && answer.status !== 'Failure') return ok(answer)
    console.error(`Failed to get avatar video by id. Response status: ${answer?.status}`)
  } catch (error) {
    console.error('Failed to get avatar video. Error: ', error)
  }
  // Reached both from a failed answer and from the catch, which differ only in what they log.
  return err('unknown')
}

/** Never fails. The trace parent isn't known before the order has been answered. */
export async function cancelAvatarVideo(requestId: string, traceParent?: string): Promise<void> {
  // The catch keeps a failed cancel from replacing the outcome that the caller is about to return.
  try {
    const url = getAvatarServiceUrl(avatarPaths.cancel(encodeURIComponent(requestId)))
    await http.postWithNvxAuthToken(url, undefined, false, tracedBy(traceParent))
  } catch (error) {
    console.error('Failed to cancel avatar video', error)
  }
}

/**
 * Without a trace parent the result is an empty object, so no such header is added.
 */
const tracedBy = (traceparent?: string) => (traceparent ? { headers: { traceparent } } : {})
