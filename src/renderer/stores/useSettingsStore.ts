import { create } from 'zustand'
import { registerHandler } from '../foundation/commands/commandBus'
import type { SettingsValues } from '../foundation/settings/defaultSettings'
import { Settings } from '../foundation/settings/Settings'

/** The settings for views, which redraw when one changes. To change a setting, write it in `Settings`. */
export const useSettingsStore = create<SettingsValues>(() => ({ ...Settings }))

export const getSettingsState = useSettingsStore.getState

registerHandler('settingChanged', (_event, property, value) => {
  if (!Object.is(getSettingsState()[property], value)) useSettingsStore.setState({ [property]: value })
})
