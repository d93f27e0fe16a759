import { showErrorDialog } from '../foundation/dialogs/nativeDialogs'
import { getDefaultProjectDirectory } from '../foundation/settings/defaultFolders'
import { Settings } from '../foundation/settings/Settings'
import { existsAndHasAccess } from '../foundation/system/files'
import { strings } from '../resources/strings'

/** Better at the start than with the first save. */
export async function warnWithoutFolderAccess(): Promise<void> {
  const folder = await getDefaultProjectDirectory()
  if (folder.isOk() && (await existsAndHasAccess(folder.value, true))) return
  console.log('No access to documents folder')
  // Without any folder the user was asked for one, and may have chosen to quit.
  if (folder.isErr() || Settings.headlessMode) return
  await showErrorDialog(strings.errorMessage.noAccessToDefaultFolder)
}
