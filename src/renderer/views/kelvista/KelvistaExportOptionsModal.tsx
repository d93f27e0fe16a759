import { useLayoutEffect, useRef } from 'react'
import { BasicModalWithBoundary } from '../../chrome/dialogs/BasicModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { useProject } from '../../editor/useProjectStore'
import { getSourceProjectType } from '../../export/kelvista/options/exportActions'
import type { Destination } from '../../export/kelvista/options/KelvistaSyncOptions'
import {
  getChosenOptions,
  initialize,
  useKelvistaExportStore,
} from '../../export/kelvista/options/useKelvistaExportStore'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { getFileNameWithoutExtension } from '../../foundation/system/files'
import { strings } from '../../resources/strings'
import { AdvancedOptionsDropdown } from './AdvancedOptionsDropdown'
import { KelvistaExportActionsArea } from './KelvistaExportActionsArea'
import styles from './kelvistaOptions.module.css'

interface KelvistaExportOptionsModalProps {
  /** Its major number. */
  installedKelvistaVersion: number
  onClose: () => void
}

const texts = strings.exportKelvista

function getTitle(destination: Destination, originalProject: string): [string, string] {
  if (destination === 'new') return [texts.exportOptionsTitleNewProject1, texts.exportOptionsTitleNewProject2]
  if (destination === 'currentlyOpen') {
    return [texts.exportOptionsTitleCurrentProject1, texts.exportOptionsTitleCurrentProject2]
  }
  return [
    texts.exportOptionsTitleOriginalProject,
    getFileNameWithoutExtension(originalProject) || texts.defaultProjectName,
  ]
}

/** Asks how the open project is to go to the video editor. */
export function KelvistaExportOptionsModal({
  installedKelvistaVersion,
  onClose,
}: KelvistaExportOptionsModalProps) {
  const project = useProject()
  const sourceType = getSourceProjectType(project)
  const originalProject = project.metadata.getMeta('kvbKelvistaProjectPath')
  const [action, target] = getTitle(
    useKelvistaExportStore(state => state.destination),
    originalProject,
  )
  const choicesAreForLink = useRef(false)

  // The syncs of a linked project read the same store: it changes for good only when the user has chosen for them.
  useLayoutEffect(() => {
    const restore = initialize(sourceType, installedKelvistaVersion)
    return () => {
      if (project.metadata.continuousEditing() && !choicesAreForLink.current) restore()
    }
  }, [project, sourceType, installedKelvistaVersion])

  const beginExport = () => {
    const options = getChosenOptions()
    choicesAreForLink.current =
      project.metadata.continuousEditing() && options.destinationProject === 'originalProject'
    if (choicesAreForLink.current) sendLocalCommand('saveFile')
    else sendLocalCommand('exportToKelvista', options)
    onClose()
  }

  return (
    <BasicModalWithBoundary
      title={`${action} ${target}`}
      themeName="dusk"
      headerVisible={false}
      width={698}
      onEnterKey={beginExport}
      onEscapeKey={onClose}
    >
      <h2 className={styles.title}>
        {action}&nbsp;<span>{target}</span>
      </h2>
      <KelvistaExportActionsArea height={321} />
      <AdvancedOptionsDropdown hasOriginalProject={originalProject !== ''} />
      <KelvistaExportFooter onCancel={onClose} onExport={beginExport} />
    </BasicModalWithBoundary>
  )
}

function KelvistaExportFooter({ onCancel, onExport }: { onCancel: () => void; onExport: () => void }) {
  return (
    <div className={styles.footer}>
      <DialogButton text={texts.cancel} onClick={onCancel} />
      <DialogButton text={texts.export} textColor="yellow" onClick={onExport} />
    </div>
  )
}
