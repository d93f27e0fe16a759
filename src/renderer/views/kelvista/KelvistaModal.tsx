import { useKelvistaInstallStatusStore } from '../../export/kelvista/useKelvistaInstallStatusStore'
import { doesKelvistaVersionSupportExport } from '../../foundation/kelvistaVersions'
import { KelvistaExportOptionsModal } from './KelvistaExportOptionsModal'
import { KelvistaMarketingModal } from './KelvistaMarketingModal'
import { KelvistaVersionModal } from './KelvistaVersionModal'

/** What "Export to Kelvista" shows: the options, or why there are none. */
export function KelvistaModal({ onClose }: { onClose: () => void }) {
  const version = useKelvistaInstallStatusStore(state => state.kelvistaVersion)
  if (!version) return <KelvistaMarketingModal onClose={onClose} />
  if (!doesKelvistaVersionSupportExport(version))
    return <KelvistaVersionModal version={version} onClose={onClose} />
  return <KelvistaExportOptionsModal installedKelvistaVersion={version.major} onClose={onClose} />
}
