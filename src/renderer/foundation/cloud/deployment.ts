import { builtInCaptionBase, realtimeHubPath } from '../../../protocols/captionService'
import { type PageName, pageNames } from '../../../protocols/helpPages'
import { builtInRegistration, getClaimNames } from '../../../protocols/signIn'
import { builtInTranslatorBase } from '../../../protocols/translation'

export const environmentNames = ['dev', 'stage', 'live'] as const
type EnvironmentName = (typeof environmentNames)[number]
type PerEnvironment = Readonly<Record<EnvironmentName, string>>

/**
 * Every address that the application calls or opens, and its registrations there. There is one choice: the built-in
 * deployment, whose services run on this computer, or one from a file (`deploymentFile.ts`). The main process makes it
 * at its start, and everybody reads it from `Settings.deployment`.
 */
export interface Deployment {
  readonly isBuiltIn: boolean
  /** The settings that follow the cloud environment. */
  readonly perEnvironmentConfigs: Readonly<Record<EnvironmentSetting, PerEnvironment>>
  /** Services that a developer can point at their own machine; an empty address counts as not configured. */
  readonly localOverrideConfigs: Readonly<Partial<Record<LocalService, string>>>
  /** The origin of live and prerecorded recognition. Its sockets lie at the same host. */
  readonly deepgramUrl: string
  readonly auth0Audience: string
  readonly auth0Claims: ReturnType<typeof getClaimNames>
  /** Pages that the application opens or embeds. */
  readonly Urls: Readonly<Record<PageName, string>>
  /** Origins that the services' answers lead the page to, such as a file storage. */
  readonly furtherOrigins: readonly string[]

  // Where one of these is missing, nothing of its kind is sent or asked.
  readonly analyticsEventUrl?: string
  readonly featureFlagUrl?: string
  readonly analyticsDevApiKey?: string
  readonly analyticsLiveApiKey?: string
  readonly crashReportUrl?: string
  readonly updateFeedUrl?: string
  /** Ed25519, as PEM. Only an update that was signed with its private half is installed. */
  readonly updatePublicKey?: string
}

/** The settings that hold an address, with its path in the built-in deployment. Without one, callers rely on a bare origin. */
export const servicePaths = {
  norvaneBaseUrl: '',
  stsBaseUrl: '',
  accessTokenBaseUrl: '',
  profileApiBaseUrl: '',
  openAiBaseUrl: '',
  textAnalysisBaseUrl: '',
  azureTranslatorBaseUrl: builtInTranslatorBase,
  authLandingBaseUrl: '',
  avatarServiceBaseUrl: '',
  generativeAudioServiceBaseUrl: '',
  cdnUrl: '',
  captionServiceBaseUrl: builtInCaptionBase,
  captionServiceRealtimeHubUrl: realtimeHubPath,
  contentCredentialServiceBaseUrl: '/content-credentials/api/v1/',
} as const

const configurationId = (name: string): PerEnvironment => ({
  dev: `dev1${name}`,
  stage: `stage${name}`,
  live: `live${name}`,
})

/** By its id, the caption service knows what kind of job is meant. */
export const configurationIds = {
  captionServiceRealtimeConfigurationId: configurationId('deepgramblobs'),
  deepgramTranscriptionConfigurationId: configurationId('deepgramblobs'),
  alignerServiceMfaConfigurationId: configurationId('mfaalignerblobs'),
  alignerServiceTfaConfigurationId: configurationId('tfaalignerblobs'),
}

type EnvironmentSetting = keyof typeof servicePaths | keyof typeof configurationIds | 'oAuthClientId'

export const localServices = [
  'avatarServiceBaseUrl',
  'generativeAudioServiceBaseUrl',
  'captionServiceBaseUrl',
  'contentCredentialServiceBaseUrl',
] as const
export type LocalService = (typeof localServices)[number]

const inAllEnvironments = (value: string): PerEnvironment => ({
  dev: value,
  stage: value,
  live: value,
})

export const recordOf = <Key extends string, Value>(keys: readonly Key[], getValue: (key: Key) => Value) =>
  Object.fromEntries(keys.map(key => [key, getValue(key)])) as Record<Key, Value>

export const addressSettings = Object.keys(servicePaths) as (keyof typeof servicePaths)[]

/** Everything is answered at the one origin of the services on this computer, in every environment. */
export const createBuiltInDeployment = (origin: string): Deployment => ({
  isBuiltIn: true,
  perEnvironmentConfigs: {
    ...recordOf(addressSettings, key => inAllEnvironments(origin + servicePaths[key])),
    ...configurationIds,
    oAuthClientId: inAllEnvironments(builtInRegistration.clientId),
  },
  localOverrideConfigs: {},
  deepgramUrl: origin,
  auth0Audience: builtInRegistration.audience,
  auth0Claims: getClaimNames(builtInRegistration.claimNamespace),
  Urls: recordOf(pageNames, name => `${origin}/redirect.asp?target=${name}`),
  furtherOrigins: [],
})

const toOrigins = (addresses: (string | undefined)[]) =>
  addresses.flatMap(address => (address ? [new URL(address).origin] : []))

/** What the page may connect to besides its own origin, in the form of a content security policy. */
export function getConnectionSources(deployment: Deployment, isDevelopmentBuild: boolean): string[] {
  const services = [
    ...addressSettings.flatMap(key => Object.values(deployment.perEnvironmentConfigs[key])),
    deployment.deepgramUrl,
    ...deployment.furtherOrigins,
    ...(isDevelopmentBuild ? Object.values(deployment.localOverrideConfigs) : []),
  ]
  return [
    ...new Set([
      ...toOrigins(services).flatMap(origin => [origin, origin.replace(/^http/, 'ws')]),
      ...toOrigins([deployment.analyticsEventUrl, deployment.featureFlagUrl]),
    ]),
  ]
}

/** Where the actors' headshots come from: a service on this computer doesn't speak HTTPS. */
export function getPictureSources(deployment: Deployment, isDevelopmentBuild: boolean): string[] {
  const { perEnvironmentConfigs, localOverrideConfigs } = deployment
  const local = isDevelopmentBuild ? localOverrideConfigs.avatarServiceBaseUrl : undefined
  return [...new Set(toOrigins([...Object.values(perEnvironmentConfigs.avatarServiceBaseUrl), local]))]
}
