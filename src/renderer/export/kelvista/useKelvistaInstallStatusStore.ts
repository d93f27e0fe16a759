import { create } from 'zustand'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { getKelvistaInstallStatus } from '../../foundation/kelvistaVersions'
import type { FileVersion } from '../../foundation/system/nodeShim'
import { strings } from '../../resources/strings'

export const useKelvistaInstallStatusStore = create(() => ({
  /** Null when none is installed, and until that is known. */
  kelvistaVersion: null as FileVersion | null,
  isLoading: false,
}))

export async function updateKelvistaVersion(): Promise<FileVersion | null> {
  useKelvistaInstallStatusStore.setState({ isLoading: true })
  const kelvistaVersion = await getKelvistaInstallStatus()
  useKelvistaInstallStatusStore.setState({ kelvistaVersion, isLoading: false })
  return kelvistaVersion
}

export async function getKelvistaInstallStatusWithErrorDialog(): Promise<FileVersion | null> {
  const installed = await getKelvistaInstallStatus()
  if (installed) return installed
  console.error('No installation of Kelvista was found')
  const { title, message } = strings.errorMessage.kelvistaSyncError.couldNotFindKelvistaInstallForSync
  await showErrorDialog(message, title)
  return null
}
