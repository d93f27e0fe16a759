import { existsAndHasAccess } from '../foundation/files'
import { showErrorDialog } from '../foundation/nativeDialogs'
import { getDefaultProjectDirectory } from '../foundation/settings/defaultFolders'
import { Settings } from '../foundation/settings/Settings'
import { strings } from '../resources/strings'

/** Better at the start than with the first save. */
export async function warnWithoutFolderAccess(): Promise<void> {
  const folder = await getDefaultProjectDirectory()
  if (folder.isOk() && (await existsAndHasAccess(folder.value, true))) return
  console.log('No access to documents folder')
  if (!Settings.headlessMode) await showErrorDialog(strings.errorMessage.noAccessToDefaultFolder)
}
