/**
 * Every outside address that the application calls or opens, and its registrations there. The hosts lie under
 * reserved domains and answer nothing: a real deployment puts its own values here and nowhere else.
 */

export const environmentNames = ['dev', 'stage', 'live'] as const
export type EnvironmentName = (typeof environmentNames)[number]

const domains: Record<EnvironmentName, string> = {
  dev: 'norvane-dev.example',
  stage: 'norvane-stage.example',
  live: 'norvane.example',
}
const localDomain = 'norvane.localhost'

type PerEnvironment = Readonly<Record<EnvironmentName, string>>
const onDomain = (toAddress: (domain: string) => string): PerEnvironment => ({
  dev: toAddress(domains.dev),
  stage: toAddress(domains.stage),
  live: toAddress(domains.live),
})

export const realtimeHubPath = '/api/v2/realtime/transcribe'

/** The settings that follow the cloud environment. Where no path stands, callers rely on a bare origin. */
export const perEnvironmentConfigs = {
  norvaneBaseUrl: onDomain(domain => `https://www.${domain}`),
  stsBaseUrl: onDomain(domain => `https://login.${domain}`),
  accessTokenBaseUrl: onDomain(domain => `https://verbolo-token.${domain}`),
  profileApiBaseUrl: onDomain(domain => `https://profile.${domain}`),
  oAuthClientId: {
    dev: 'devOAuthClientIdOfVerbolo0000000',
    stage: 'stageOAuthClientIdOfVerbolo00000',
    live: 'liveOAuthClientIdOfVerbolo000000',
  },
  openAiBaseUrl: onDomain(domain => `https://ai-gateway.${domain}`),
  textAnalysisBaseUrl: onDomain(domain => `https://ai-gateway.${domain}`),
  azureTranslatorBaseUrl: onDomain(domain => `https://ai-gateway.${domain}/acs`),
  authLandingBaseUrl: onDomain(domain => `https://signin.${domain}`),
  avatarServiceBaseUrl: onDomain(domain => `https://avatar.${domain}`),
  generativeAudioServiceBaseUrl: onDomain(domain => `https://generative-audio.${domain}`),
  cdnUrl: {
    dev: `https://cdn.${domains.dev}`,
    stage: `https://cdn.${domains.dev}`,
    live: `https://cdn.${domains.live}`,
  },
  captionServiceBaseUrl: onDomain(domain => `https://api.${domain}/caption`),
  captionServiceRealtimeHubUrl: onDomain(domain => `https://caption.${domain}${realtimeHubPath}`),
  captionServiceRealtimeConfigurationId: {
    dev: 'dev1deepgramblobs',
    stage: 'stagedeepgramblobs',
    live: 'livedeepgramblobs',
  },
  deepgramTranscriptionConfigurationId: {
    dev: 'dev1deepgramblobs',
    stage: 'stagedeepgramblobs',
    live: 'livedeepgramblobs',
  },
  alignerServiceMfaConfigurationId: {
    dev: 'dev1mfaalignerblobs',
    stage: 'stagemfaalignerblobs',
    live: 'livemfaalignerblobs',
  },
  alignerServiceTfaConfigurationId: {
    dev: 'dev1tfaalignerblobs',
    stage: 'stagetfaalignerblobs',
    live: 'livetfaalignerblobs',
  },
  contentCredentialServiceBaseUrl: onDomain(domain => `https://api.${domain}/content-credentials/api/v1/`),
} as const satisfies Record<string, PerEnvironment>

/** Services that a developer can point at their own machine; an empty address counts as not configured. */
export const localOverrideConfigs = {
  avatarServiceBaseUrl: `https://avatar.${localDomain}:44369`,
  generativeAudioServiceBaseUrl: `https://generative-audio.${localDomain}:44369`,
  captionServiceBaseUrl: `https://caption.${localDomain}:44362`,
  contentCredentialServiceBaseUrl: `https://content-credentials.${localDomain}:44369/api/v1/`,
} as const

export const deepgramHost = 'api.deepgram.example'
const speechSynthesisDomain = 'speech.microsoft.example'
const avatarStorageDomain = 'avatar-storage.example'
const crashReportDomain = 'crash-reports.example'
const crashReportToken = '0'.repeat(64)

export const crashReportSubmissionConfig = {
  url: `https://norvane.${crashReportDomain}/submit/${crashReportToken}/json`,
} as const
export const analyticsEventUrl = 'https://analytics.example/2/httpapi'
export const featureFlagUrl = 'https://feature-flags.example/sdk/v2/'
export const updateFeedUrl = `https://updates.${domains.live}/verbolo`

export const analyticsDevApiKey = 'd'.repeat(32)
export const analyticsLiveApiKey = 'a'.repeat(32)

export const auth0Audience = `https://api.${domains.live}/`
/** The claims of the access token that hold the user's identifier and e-mail address. */
export const auth0Claims = {
  norvaneId: `https://${domains.live}/claims/norvane_id`,
  email: `https://${domains.live}/claims/email`,
} as const

/** Pages that the application opens or embeds. */
export const Urls = {
  onboardingVideoIframeSrc: `https://www.${domains.live}/verbolo/tutorial`,
  kelvistaMarketingIframeSrc: `https://www.${domains.live}/verbolo/kelvista`,
  releaseNotesLatest: `https://www.${domains.live}/verbolo/release-notes/latest`,
  releaseNotesAll: `https://www.${domains.live}/verbolo/release-notes`,
  downloadKelvista: `https://www.${domains.live}/kelvista/download`,
  debugMenuFeatureSwitchHelp: `https://support.${domains.live}/verbolo/debug-mode`,
  openAiContentFilter: 'https://learn.openai.example/content-filter',
} as const

/** What the page may connect to besides its own origin, in the form of a content security policy. */
export function getConnectionSources(isDevelopmentBuild: boolean): string[] {
  const withSchemes = (host: string, ...schemes: string[]) => schemes.map(scheme => `${scheme}://${host}`)
  const hubs = (Object.values(domains) as string[]).map(domain => ({
    avatar: `avatar.${domain}`,
    caption: `caption.${domain}`,
  }))
  return [
    ...withSchemes(`*.${domains.dev}`, 'https', 'ws', 'wss'),
    ...withSchemes(`*.${domains.stage}`, 'https', 'ws'),
    ...withSchemes(`*.${domains.live}`, 'https', 'ws'),
    analyticsEventUrl,
    featureFlagUrl,
    `https://norvane.${crashReportDomain}:*`,
    ...withSchemes(`submit.${crashReportDomain}`, 'https'),
    ...withSchemes(`events.${crashReportDomain}`, 'https'),
    ...withSchemes(`*.${speechSynthesisDomain}`, 'wss', 'https'),
    ...withSchemes(deepgramHost, 'wss', 'https'),
    ...hubs.flatMap(hub => withSchemes(hub.avatar, 'https', 'wss')),
    ...environmentNames.flatMap(name => withSchemes(`${name}.${avatarStorageDomain}`, 'https')),
    ...hubs.flatMap(hub => withSchemes(hub.caption, 'https', 'wss')),
    ...(isDevelopmentBuild
      ? [...withSchemes(`*.${localDomain}:*`, 'https', 'wss', 'ws'), 'ws://localhost:*']
      : []),
  ]
}
