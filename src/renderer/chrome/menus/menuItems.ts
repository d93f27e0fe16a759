import type { ArgumentsOf } from '../../foundation/commands/commandArguments'
import { commandSender } from '../../foundation/commands/commandBus'
import { isCommandEnabled, isCommandVisible } from '../../foundation/commands/commandStates'
import { type CommandName, sendableCommands } from '../../foundation/commands/commandTable'
import type { SettingsValues } from '../../foundation/settings/defaultSettings'
import { Settings } from '../../foundation/settings/Settings'

/**
 * One item of a menu, as data: the menu bar in the window, context menus and accelerators all come from it. It holds
 * the state of the moment it was built; a change shows in the next menu.
 */
export interface MenuItemTemplate {
  /** Separators have none. */
  label?: string
  /** Such as `CmdOrCtrl+Shift+S`, `F11` or `DELETE` */
  accelerator?: string | null
  id?: string
  type?: 'separator' | 'checkbox' | 'radio'
  checked?: boolean
  /** Default true */
  enabled?: boolean
  /** Default true */
  visible?: boolean
  acceleratorWorksWhenHidden?: boolean
  role?: 'window' | 'help'
  click?: () => void
  submenu?: MenuItemTemplate[]
}

export const makeSeparator = (): MenuItemTemplate => ({ type: 'separator' })

export const makeCommandMenuItemTemplate = <Name extends CommandName>(
  label: string | undefined,
  command: Name,
  ...args: ArgumentsOf<Name>
): MenuItemTemplate => ({
  label,
  accelerator: sendableCommands[command].accelerator,
  id: command,
  enabled: isCommandEnabled(command),
  visible: isCommandVisible(command),
  acceleratorWorksWhenHidden: false,
  click: commandSender(command, ...args),
})

export const makeMainMenuItem = <Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>) =>
  makeCommandMenuItemTemplate(sendableCommands[command].main, command, ...args)

export function makeContextMenuItem<Name extends CommandName>(
  command: Name,
  ...args: ArgumentsOf<Name>
): MenuItemTemplate {
  const { context, main } = sendableCommands[command]
  return makeCommandMenuItemTemplate(context ?? main, command, ...args)
}

/** A parent opens while at least one of these commands can run. */
export const isAnyCommandEnabled = (...commands: CommandName[]) => commands.some(isCommandEnabled)

type FlagSetting = {
  [Key in keyof SettingsValues]: SettingsValues[Key] extends boolean ? Key : never
}[keyof SettingsValues]

export const makeSettingsCheckbox = (
  setting: FlagSetting,
  label: string,
  accelerator: string | null = null,
): MenuItemTemplate => ({
  type: 'checkbox',
  label,
  accelerator,
  checked: Boolean(Settings[setting]),
  click: () => {
    Settings[setting] = !Settings[setting]
  },
})

interface RadioOption<Value> {
  value: Value
  label?: string
  accelerator?: string
}

/** With a default value, a click on the checked option goes back to that. */
export function makeSettingsRadioGroup<Key extends keyof SettingsValues>(
  setting: Key,
  options: RadioOption<SettingsValues[Key]>[],
  defaultValue: SettingsValues[Key] | null = null,
): MenuItemTemplate[] {
  return options.map(({ value, label = String(value), accelerator }) => ({
    type: 'radio',
    label,
    accelerator,
    checked: Settings[setting] === value,
    click: () => {
      const settings: SettingsValues = Settings
      settings[setting] = defaultValue && settings[setting] === value ? defaultValue : value
    },
  }))
}

/** Makes the named operation fail, for trying out what happens then. */
export const makeForcedErrorMenuItem = (
  flag: keyof SettingsValues['errorSimulation'],
  label: string,
): MenuItemTemplate => ({
  type: 'checkbox',
  label,
  checked: Boolean(Settings.errorSimulation[flag]),
  click: () => {
    const { errorSimulation } = Settings
    Settings.errorSimulation = { ...errorSimulation, [flag]: !errorSimulation[flag] }
  },
})
