import { showInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import type { SettingsValues } from '../../foundation/settings/defaultSettings'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'

/** Asks for a setting's new value. */
export async function setSetting(
  key: keyof SettingsValues,
  type: string,
  defaultValue?: unknown,
): Promise<void> {
  const title = defaultValue == null ? `Set ${key}` : `Set ${key} (Default: ${defaultValue})`
  const answer = await showInputDialog(title, { initialValue: String(Settings[key] ?? ''), allowEmpty: true })
  if (answer.isErr()) return
  const value = type === 'number' ? Number(answer.value) : answer.value
  if (Number.isNaN(value)) await showErrorDialog(strings.debug.setSettingInvalidInput(key))
  else Reflect.set(Settings, key, value)
}
