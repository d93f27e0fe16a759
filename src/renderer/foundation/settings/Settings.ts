import { makeIPCProxy } from '../messages/ipcProxy'
import { defaultSettings, type SettingsValues } from './defaultSettings'
import { applyEnvironment } from './environmentValues'

/**
 * Every preference, remembered choice, address and debug switch, the same in both processes. Write a property to
 * change it; there is nothing to save. Replace lists and records whole: a change inside them reaches nobody.
 */
export const Settings = makeIPCProxy<SettingsValues>('settings', 'settingChanged', { ...defaultSettings })

// The page does this with the restored environment, which brings the main process up to date too.
applyEnvironment(Settings, Settings.environment)
