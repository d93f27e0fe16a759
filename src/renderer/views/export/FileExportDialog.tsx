import { useRef, useState } from 'react'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { regenerateBeforeExport } from '../../editor/export/regenerateBeforeExport'
import { useProjectEditor, useProjectStore } from '../../editor/useProjectStore'
import { type FileExportFormat, fileExportFormats, getOptionRows } from '../../export/file/dropdownOptions'
import { createFileExportPresetEditor } from '../../export/file/fileExportPresets'
import type { ExportRangeType } from '../../export/file/getExportExtent'
import {
  getSettingsForFormat,
  getSettingsForPreset,
  toExportSettings,
  withOption,
} from '../../export/file/workingSettings'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { ExportSettingControl } from './ExportSettingControl'
import { FileExportPresetControl } from './FileExportPresetControl'

interface FileExportDialogProps {
  rangeType: ExportRangeType
  onClose: () => void
}

const texts = strings.exportToFile
const formatOptions = fileExportFormats.map(id => ({ id, label: texts.formats[id] }))

/** The choice of a file's format and options. Where it goes is asked afterwards. */
export function FileExportDialog(props: FileExportDialogProps) {
  const hasVisual = useProjectStore(state => state.projectHasVisual)
  // With pictures there are other presets, and another default to start from.
  return <DialogForProject key={String(hasVisual)} hasVisual={hasVisual} {...props} />
}

function DialogForProject({ hasVisual, rangeType, onClose }: FileExportDialogProps & { hasVisual: boolean }) {
  const canvas = {
    width: useProjectStore(state => state.canvasWidth),
    height: useProjectStore(state => state.canvasHeight),
  }
  const [presets] = useState(() => createFileExportPresetEditor(hasVisual))
  const [working, setWorking] = useState(() =>
    getSettingsForPreset(presets, presets.getDefaultPresetId(), canvas),
  )
  const { format, settings, size } = working

  const editor = useProjectEditor()
  const isBeginning = useRef(false)
  const beginExport = async () => {
    if (isBeginning.current) return
    isBeginning.current = true
    const range = await regenerateBeforeExport(editor, rangeType).finally(() => {
      isBeginning.current = false
    })
    if (range === null) return
    sendLocalCommand('exportAudio', range, toExportSettings(working))
    onClose()
  }

  return (
    <DarkModalWithBoundary
      width={440}
      aria-label={texts.title}
      headerItems={[
        texts.title,
        <FileExportPresetControl
          key="presets"
          presets={presets}
          details={working}
          onChoose={id => setWorking(getSettingsForPreset(presets, id, canvas))}
        />,
      ]}
      buttons={[
        <DialogButton key="cancel" text={texts.cancel} onClick={onClose} />,
        <DialogButton
          key="ok"
          text={texts.okay}
          textColor="yellow"
          className={classNames.testClasses.export.exportToFileModalOk}
          onClick={beginExport}
        />,
      ]}
      onEnterKey={beginExport}
      onEscapeKey={onClose}
    >
      <ExportSettingControl
        label={texts.fileFormat}
        suffix={`.${format}`}
        dropdown={{
          options: formatOptions,
          selectedId: format,
          onChange: id => id !== format && setWorking(getSettingsForFormat(id as FileExportFormat, canvas)),
        }}
      />
      {getOptionRows(format).map(([name, row]) => (
        <ExportSettingControl
          key={name}
          label={row.label}
          suffix={row.suffix}
          dropdown={{
            options: Object.entries(row.options).map(([id, { label }]) => ({ id, label })),
            selectedId: settings?.[name],
            onChange: id => setWorking(withOption(working, name, id)),
          }}
        />
      ))}
      {format === 'mp4' && (
        <ExportSettingControl
          label={texts.dimensions.label}
          suffix={texts.dimensions.suffix(size.width, size.height)}
        />
      )}
    </DarkModalWithBoundary>
  )
}
