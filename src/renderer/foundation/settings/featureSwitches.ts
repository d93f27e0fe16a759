import { app_info_default } from '../appInfo'
import { makeIPCProxy } from '../messages/ipcProxy'
import { getBooleanEnvironmentVariableMainThread } from '../system/environment'
import { isMainThread, isRendererThread } from '../system/nodeShim'
import { type Channel, defaults, getOverrideVariable, isOnByDefault } from './featureSwitchTable'

export type FeatureSwitch = keyof typeof defaults
type SwitchStates<Name extends string = FeatureSwitch> = Record<Name, boolean>

/** What each switch is in this channel unless someone changes it. */
export const featureSwitchDefaultStates = {} as SwitchStates

/** The page gets nothing here: it takes the main process's states. */
export function processChannelDefaults<Name extends string = FeatureSwitch>(
  table: Readonly<Record<Name, Channel>> = defaults as unknown as Record<Name, Channel>,
): SwitchStates<Name> {
  const channel = app_info_default.getFeatureSwitchChannel()
  const defaultStates: Record<string, boolean> = featureSwitchDefaultStates
  const states: Record<string, boolean> = {}
  for (const [name, widestChannel] of Object.entries<Channel>(table)) {
    defaultStates[name] = isOnByDefault(widestChannel, channel)
    if (!isRendererThread()) states[name] = readOverride(channel, name) ?? defaultStates[name]
  }
  return states as SwitchStates<Name>
}

function readOverride(channel: string, name: string): boolean | undefined {
  if (!isMainThread()) return undefined
  const variable = getOverrideVariable(channel, name)
  const isOn = getBooleanEnvironmentVariableMainThread(variable)
  if (isOn !== undefined) {
    console.info(`${isOn ? 'Enabling' : 'Disabling'} ${name} from environmental variable: ${variable}`)
  }
  return isOn
}

/** Read a property to ask a switch, write it to turn the feature on or off while the application runs. */
export const channelFeatures = makeIPCProxy('channel-features', 'featureSwitched', processChannelDefaults())
