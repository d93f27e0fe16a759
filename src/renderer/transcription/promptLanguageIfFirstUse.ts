import { err, ok, type Result } from 'neverthrow'
import { type DropdownDialogOption, showDropdownDialog } from '../foundation/dialogs/inWindowDialogs'
import { Settings } from '../foundation/settings/Settings'
import {
  getVoiceModelCodes,
  isFamily,
  type LanguageEntry,
} from '../foundation/settings/transcriptionLanguages'
import { strings } from '../resources/strings'

/** Asks before the first recording or import which language is spoken, and again each time until it has an answer. */
export async function promptLanguageIfFirstUse(): Promise<Result<void, string>> {
  if (!Settings.shouldPromptLanguage) return ok(undefined)
  const { title, subtitle } = strings.defaultLanguageDialog
  const answer = await showDropdownDialog(title, {
    subtitle,
    okButtonText: strings.continue,
    initialValue: Settings.transcriptionLanguageCode,
    dropdownOptions: getVoiceModelCodes().map(toOption),
  })
  if (answer.isErr()) return err(answer.error)
  Settings.shouldPromptLanguage = false
  Settings.transcriptionLanguageCode = answer.value
  return ok(undefined)
}

function toOption(entry: LanguageEntry): DropdownDialogOption {
  const option = { id: entry.code, label: entry.label }
  return isFamily(entry) ? { ...option, subOptions: entry.dialects.map(toOption) } : option
}
