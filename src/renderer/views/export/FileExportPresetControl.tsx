import { useState } from 'react'
import {
  type FileExportPresetEditor,
  isFileExportPresetSet,
  type PresetDetails,
} from '../../export/file/fileExportPresets'
import { PresetDropdown } from '../controls/PresetDropdown'

interface FileExportPresetControlProps {
  presets: FileExportPresetEditor
  /** What the dialog shows now. */
  details: PresetDetails
  onChoose: (id: string) => void
}

export function FileExportPresetControl({ presets, details, onChoose }: FileExportPresetControlProps) {
  const [selectedId, setSelectedId] = useState(() => presets.getDefaultPresetId())
  return (
    <PresetDropdown
      factoryPresets={presets.getPresetsForIds(presets.getFactoryPresetIds())}
      userPresets={presets.getPresetsForIds(presets.getUserPresetIds())}
      selectedPresetId={selectedId}
      presetIsSet={isFileExportPresetSet(presets, selectedId, details)}
      setPresetCallback={id => {
        setSelectedId(id)
        onChoose(id)
      }}
      savePresetCallback={(label, overwriteId) => {
        const { format, settings } = details
        setSelectedId(presets.savePreset({ label, format, settings }, overwriteId))
      }}
      deletePresetCallback={() => {
        presets.deletePreset(selectedId)
        setSelectedId(presets.getDefaultPresetId())
      }}
      setPresetAsDefaultCallback={() => presets.setDefaultPresetId(selectedId)}
    />
  )
}
