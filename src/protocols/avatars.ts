// Videos of an actor who speaks a given sound. All paths ask for the user's token; the addresses of pictures and videos
// that the answers name are fetched without one.

export const avatarPaths = {
  /** GET with the query `providers`, once for each; the answer is an `ActorList`. */
  actors: '/api/v1/actors',
  /** GET; the answer holds a `requestId`. */
  requestId: '/api/v1/avatar/generateid',
  /** POST a form with "AudioFile" and "ActorId"; the answer is an `AvatarGenerationResponse`. */
  generate: '/api/v1/avatar/did/generate',
  /** GET; the answer is an `AvatarVideoStatus`. */
  video: (encodedId: string) => `/api/v1/avatar/${encodedId}`,
  /** POST without a body. */
  cancel: (encodedId: string) => `/api/v1/avatar/cancel/${encodedId}`,
  hub: '/avatarProxyHub',
} as const

/** In whole seconds: a sound of 300.9 is still taken. */
export const audioFileMaxDurationSeconds = 300

/** Each names the lines of the picture. */
export const avatarResolutions = ['_480', '_720', '_1080'] as const
export const defaultAvatarOutputResolution = '_1080'

export interface AvatarActor {
  id: string
  name: string
  provider: string
  previewVideoPath: string
  headshotImagePath: string
  attributes: {
    /** Of the provider's model. "v4" has the better lip sync; "v3" comes in one resolution only. */
    version: string
    gender?: string
  }
  /** The one in the preview. Its provider may be "unknown". */
  voice: { voiceProvider: string; voiceId: string }
}

/** The providers that the application can order a video from. The service may know others. */
export const supportedAvatarProviders: readonly string[] = ['did']

export interface AvatarProviderStatus {
  provider: string
  /** "Available", "Unavailable", "Deprecated" or "Banned". */
  status: string
}

export interface ActorList {
  items?: AvatarActor[]
  providerStatuses?: AvatarProviderStatus[]
}

export interface AvatarGenerationResponse {
  id?: string
  /** May be "Failure" although the request has succeeded. */
  status?: string
  estimatedCompleteDate: string
  /** Goes back in the header "traceparent" of later requests. */
  traceParent: string
}

export interface AvatarVideoStatus {
  /** "Completed", "Pending" or "Failure". */
  status?: string
  /** Its query is all that protects the video: keep that out of logs. */
  videoUrl?: string
}

/** The hub's one method. It takes a request id. */
export const subscribeToAvatarGeneration = 'SubscribeToAvatarGeneration'

export interface AvatarHubEvents {
  /** `Progress` is in percent. */
  ProgressUpdate: { NewEstimatedCompletionDate: string; Progress: number }
  VideoCompleted: { RenderId?: string }
  VideoFailed: { ErrorMessage: string }
}
