/** The higher the rank, the more people use the channel. */
const hierarchy = { none: 0, dev: 1, internal: 2, alpha: 2, beta: 3, production: 4 } as const
export type Channel = keyof typeof hierarchy

/** The widest channel in which each feature is on; "none" keeps it off everywhere. */
export const defaults = {
  /** The level meters show generated test levels. */
  debugVolumeMeter: 'none',
  openLastProject: 'dev',
  /** The debug menu and its commands, developer tools, and errors that don't end the application. */
  enableDebugMode: 'dev',
  changeOutputDevices: 'internal',
  enableFeatureSwitchModal: 'internal',
  releaseRingSelection: 'production',
  /** Recording over script text keeps the script's words and combines them with the spoken ones. */
  teleprompter: 'dev',
  useNewTranscriptionProcessor: 'none',
  settingsModal: 'none',
  /** Imported audio becomes WAV at the project's sample rate first. */
  optimizeAudioOnImport: 'none',
  enableLocalNonEnglishAlignment: 'none',
  /** The question about a transparent background for avatar video. */
  webmSupport: 'none',
  assetVid: 'none',
  verboloCli: 'beta',
  enableCaptionServiceBatchTranscription: 'production',
  enableCaptionServiceRealtimeTranscription: 'none',
  enableCaptionServiceEnglishAlignment: 'none',
  enableCaptionServiceNonEnglishAlignment: 'production',
  useTfaInsteadOfMfaInCaptionService: 'production',
  voiceCloning: 'dev',
  customPronunciations: 'production',
  localSessionMap: 'dev',
  enableElevenlabsV4Turbo: 'production',
  useFenraEffects: 'internal',
  aiLabeling: 'production',
} as const satisfies Record<string, Channel>

export function isOnByDefault(widestChannel: Channel, channel: string): boolean {
  return Object.hasOwn(hierarchy, channel) && hierarchy[widestChannel] >= hierarchy[channel as Channel]
}

/** The environment variable that turns a switch on or off, whatever its default. */
export const getOverrideVariable = (channel: string, name: string) => `verbolo-${channel}-${name}`
