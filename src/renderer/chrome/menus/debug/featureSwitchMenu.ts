/*
 * Shows the feature switches as checkboxes in two submenus, by whether they are on, followed by a
 * link to a help page. A click changes the shared `channelFeatures` object, which other menus read
 * while they are built. The switch moves to the other submenu only when this menu is built again.
 */
import { commandSender } from '../../../foundation/commands/commandBus'
import {
  channelFeatures,
  type FeatureSwitch,
  featureSwitchDefaultStates,
} from '../../../foundation/settings/featureSwitches'
import { Settings } from '../../../foundation/settings/Settings'
import { strings } from '../../../resources/strings'
import { type MenuItemTemplate, makeSeparator } from '../menuItems'
import { makeSubmenu } from './debugMenuItems'

export function featureSwitchMenu(): MenuItemTemplate {
  // `Object.keys` returns a new array, so sorting it in place leaves `channelFeatures` alone. Both
  // groups keep this order, since `filter` does.
  const names = (Object.keys(channelFeatures) as FeatureSwitch[]).sort((a, b) => a.localeCompare(b))
  const items = names.map(createSwitchItem)
  const groups = [
    makeSubmenu(
      'Enabled',
      'feature-switch-enabled',
      items.filter(item => item.checked),
    ),
    makeSubmenu(
      'Disabled',
      'feature-switch-disabled',
      items.filter(item => !item.checked),
    ),
  ]
  // A group without switches is left out: if all are on, there is no "Disabled" submenu.
  return makeSubmenu(strings.debug.features, strings.debug.features, [
    ...groups.filter(group => group.submenu?.length),
    makeSeparator(),
    {
      label: 'About Verbolo feature switches...',
      id: 'feature-switch-help-link',
      click: commandSender('openExternal', Settings.deployment.Urls.debugMenuFeatureSwitchHelp),
    },
  ])
}

/**
 * The label compares with the default state, not with on or off: a switch that is on by default
 * and now off reads "(MODIFIED)" under "Disabled".
 */
const createSwitchItem = (name: FeatureSwitch): MenuItemTemplate => ({
  type: 'checkbox',
  label: channelFeatures[name] === featureSwitchDefaultStates[name] ? name : `${name} (MODIFIED)`,
  id: `toggle_${name}`,
  checked: channelFeatures[name],
  click: () => {
    channelFeatures[name] = !channelFeatures[name]
  },
})
