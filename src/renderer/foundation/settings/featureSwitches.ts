import { app_info_default } from '../appInfo'
import { makeIPCProxy } from '../messages/ipcProxy'
import { getBooleanEnvironmentVariableMainThread } from '../system/environment'
import { isMainThread, isRendererThread } from '../system/nodeShim'

/** The higher the rank, the more people use the channel. */
const hierarchy = { none: 0, dev: 1, internal: 2, alpha: 2, beta: 3, production: 4 } as const
type Channel = keyof typeof hierarchy

/** The widest channel in which each feature is on; "none" keeps it off everywhere. */
const defaults = {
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

export type FeatureSwitch = keyof typeof defaults
type SwitchStates<Name extends string = FeatureSwitch> = Record<Name, boolean>

/** What each switch is in this channel unless someone changes it. */
export const featureSwitchDefaultStates = {} as SwitchStates

/** The page gets nothing here: it takes the main process's states. */
export function processChannelDefaults<Name extends string = FeatureSwitch>(
  table: Readonly<Record<Name, Channel>> = defaults as unknown as Record<Name, Channel>,
): SwitchStates<Name> {
  const channel = app_info_default.getFeatureSwitchChannel()
  // Nothing compares with the missing rank of an unknown channel, so every switch is off there.
  const rank = Object.hasOwn(hierarchy, channel) ? hierarchy[channel as Channel] : Number.NaN
  const defaultStates: Record<string, boolean> = featureSwitchDefaultStates
  const states: Record<string, boolean> = {}
  for (const [name, widestChannel] of Object.entries<Channel>(table)) {
    defaultStates[name] = hierarchy[widestChannel] >= rank
    if (!isRendererThread()) states[name] = readOverride(channel, name) ?? defaultStates[name]
  }
  return states as SwitchStates<Name>
}

function readOverride(channel: string, name: string): boolean | undefined {
  if (!isMainThread()) return undefined
  const variable = `verbolo-${channel}-${name}`
  const isOn = getBooleanEnvironmentVariableMainThread(variable)
  if (isOn !== undefined) {
    console.info(`${isOn ? 'Enabling' : 'Disabling'} ${name} from environmental variable: ${variable}`)
  }
  return isOn
}

/** Read a property to ask a switch, write it to turn the feature on or off while the application runs. */
export const channelFeatures = makeIPCProxy('channel-features', 'featureSwitched', processChannelDefaults())
