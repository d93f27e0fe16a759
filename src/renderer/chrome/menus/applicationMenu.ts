/*
 * Builds the menu bar as a tree of plain templates and keeps it until something it depends on
 * changes. createTemplate gathers the values that the menus are made from, compares them with
 * those of the last build, and rebuilds the whole tree on a difference. The single menus come from
 * factories, some of them here and some in neighbouring modules. A click function acts when its
 * item is chosen, not while the tree is built.
 */
import type { HelpTarget } from '../../../protocols/helpPages'
import { app_info_default } from '../../foundation/appInfo'
import { openRedirect } from '../../foundation/cloud/redirects'
import { commandSender } from '../../foundation/commands/commandBus'
import { CommandEnabler } from '../../foundation/commands/commandStates'
import { getRevision } from '../../foundation/messages/ipcProxy'
import { testIds } from '../../foundation/screen/interfaceConstants'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { FirstSelectionObservable } from '../../stores/firstSelection'
import { createDebugMenu } from './debug/debugMenu'
import { createEditMenu } from './editMenu'
import { createFileMenu } from './fileMenu'
import { type MenuItemTemplate, makeMainMenuItem, makeSeparator } from './menuItems'
import { createSettingsMenu } from './settingsMenu'

let template: MenuItemTemplate[] = []
/**
 * Empty at first, so the first call compares a boolean with undefined and builds the menu.
 */
let templateSources: unknown[] = []

/**
 * The menu bar. Both processes ask for it at every change of the selection, which mostly changes no menu: then it is
 * the very same one as before.
 */
export function createTemplate(): MenuItemTemplate[] {
  const { firstSelectedWord, hasMoreThanOneSelectedWord } = FirstSelectionObservable.value
  // A state that the menus read has to show up here, or they go stale when it changes. Of the
  // selection just two booleans count: moving from one single word to another leaves both as they
  // are, and the old tree is returned.
  const sources = [
    firstSelectedWord !== null,
    hasMoreThanOneSelectedWord,
    CommandEnabler.value,
    getRevision(Settings),
    getRevision(channelFeatures),
  ]
  // Compared place by place and by identity, so an object counts as changed when another one takes
  // its place, not when its contents alone change.
  if (sources.some((source, at) => source !== templateSources[at])) {
    templateSources = sources
    template = createCommonMenuTemplate()
    // createCommonMenuTemplate returns a new array each time, so this push never alters a menu
    // handed out earlier.
    if (channelFeatures.enableDebugMode) template.push(createDebugMenu())
  }
  return template
}

export const createCommonMenuTemplate = (): MenuItemTemplate[] => [
  createFileMenu(testIds.menus.fileMenu),
  createEditMenu(testIds.menus.editMenu),
  createViewMenu(),
  createSettingsMenu(),
  createWindowMenu(),
  createHelpMenu(),
]

export const createViewMenu = (): MenuItemTemplate => ({
  label: strings.view.view,
  submenu: [...(channelFeatures.enableDebugMode ? [createToggleDevTools()] : []), createToggleFullScreen()],
})

export const createToggleDevTools = (): MenuItemTemplate => ({
  label: strings.view.toggleDevTools,
  accelerator: 'Ctrl+Shift+I',
  click: commandSender('toggleDevTools'),
})

export const createToggleFullScreen = (): MenuItemTemplate => ({
  label: strings.view.toggleFullScreen,
  accelerator: 'F11',
  click: commandSender('toggleFullScreen'),
})

/**
 * The accelerators stand after the spread, so they win over one that makeMainMenuItem may set.
 */
export const createWindowMenu = (): MenuItemTemplate => ({
  label: strings.window.window,
  role: 'window',
  submenu: [
    { ...makeMainMenuItem('minimize'), accelerator: 'CmdOrCtrl+M' },
    { ...makeMainMenuItem('quit'), accelerator: 'CmdOrCtrl+W' },
  ],
})

export const createHelpMenu = (): MenuItemTemplate => ({
  label: strings.help.help,
  role: 'help',
  submenu: [
    createHelpPageItem(strings.help.productHelp, 'ProductHelp'),
    createHelpPageItem(strings.help.technicalSupport, 'TechnicalSupport'),
    createHelpPageItem(strings.help.keyboardShortcuts, 'keyboard_shortcut_help'),
    createHelpPageItem(strings.help.submitFeedback, 'ProductFeedback'),
    makeSeparator(),
    getAboutMenu(),
    { label: strings.help.overviewVideo, click: commandSender('showOnboardingDialog') },
    { label: strings.help.whatsNew, click: commandSender('showWhatsNewDialog') },
  ],
})

const createHelpPageItem = (label: string, target: HelpTarget): MenuItemTemplate => ({
  label,
  // The braces drop the result of openRedirect, so click returns nothing.
  click: () => {
    openRedirect(target)
  },
})

export const getAboutMenu = (): MenuItemTemplate => ({
  label: strings.macAppMenu.about(app_info_default.name),
  click: commandSender('showAboutMenu'),
})
