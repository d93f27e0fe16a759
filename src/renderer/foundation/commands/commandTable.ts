import { debugCommandsConfig } from './debugCommandsConfig'
import { formatHotKey } from './hotkeys'
import { mainCommandsConfig } from './mainCommandsConfig'

/**
 * "role" marks an editing command whose keys belong to the focused text field: the command itself is stopped.
 */
export type CommandState = 'enabled' | 'disabled' | 'hidden' | 'role'

export interface CommandDefinition {
  /** Label in the application menu; context menus and tooltips fall back to it. */
  readonly main?: string
  readonly context?: string
  readonly tooltip?: string
  readonly initialState?: CommandState
  readonly keys?: readonly string[]
  readonly accelerator?: string
  /** The hotkey also runs while the keyboard is in a text field. */
  readonly allowWithinInputs?: boolean
  /** The browser never gets the key, even where the hotkey doesn't run. */
  readonly alwaysIntercept?: boolean
}

export interface CommandRecord extends CommandDefinition {
  readonly cmd: string
}

type CommandTable<Config> = { readonly [Name in keyof Config]: CommandRecord }

export function toCommands<Config extends Record<string, CommandDefinition>>(
  config: Config,
  defaults: CommandDefinition = {},
): CommandTable<Config> {
  const records = Object.entries(config).map(([cmd, definition]) => [
    cmd,
    { ...defaults, ...definition, cmd },
  ])
  return Object.fromEntries(records)
}

/** Views of outside pages: opening, moving and closing them. */
const externalViewCommandsConfig = {
  resizeBrowserView: {},
  showOnboardingVideo: {},
  closeOnboardingVideo: {},
  showWhatsNewView: {},
  closeWhatsNewView: {},
  kelvistaMarketingCloseClicked: {},
  showKelvistaMarketingView: {},
  closeKelvistaMarketingView: {},
}

/** Each carries a changed property of one mirrored object. */
const proxySyncCommandsConfig = {
  settingChanged: {},
  featureSwitched: {},
  selectionChanged: {},
  commandStateChanged: {},
}

export const mainCommands = toCommands(mainCommandsConfig, { initialState: 'enabled' })
export const debugCommands = toCommands(debugCommandsConfig)
export const externalViewCommands = toCommands(externalViewCommandsConfig)
export const proxySyncCommands = toCommands(proxySyncCommandsConfig)

/** Every command by its name. */
export const sendableCommands = {
  ...mainCommands,
  ...debugCommands,
  ...externalViewCommands,
  ...proxySyncCommands,
}

export type MainCommandName = keyof typeof mainCommands
export type ProxySyncCommandName = keyof typeof proxySyncCommands
export type CommandName = keyof typeof sendableCommands

/** The command's first hotkey as the user reads it. */
export function firstHotKey(command: CommandName): string | null {
  const key = sendableCommands[command].keys?.[0]
  return key === undefined ? null : formatHotKey(key)
}

/** A button that turns something on may show the hotkey of the command that toggles it. */
export function getToolTip(command: CommandName, toggleCommand?: CommandName): string {
  const { tooltip, main } = sendableCommands[command]
  const hotKey = (toggleCommand && firstHotKey(toggleCommand)) ?? firstHotKey(command)
  return `${tooltip ?? main ?? command}${hotKey ? ` (${hotKey})` : ''}`
}
