/*
 * Small builders for the debug menus: a submenu with a fixed id, and items for a run of commands.
 */
import type { CommandName } from '../../../foundation/commands/commandTable'
import { type MenuItemTemplate, makeMainMenuItem } from '../menuItems'

export const makeSubmenu = (label: string, id: string, submenu: MenuItemTemplate[]): MenuItemTemplate => ({
  label,
  id,
  submenu,
})

/**
 * The arrow function matters: `map` also passes index and array, which `makeMainMenuItem` would
 * take as arguments of the command.
 */
export const makeCommandItems = (...commands: CommandName[]) =>
  commands.map(command => makeMainMenuItem(command))
