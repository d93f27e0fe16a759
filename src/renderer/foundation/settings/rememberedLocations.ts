import { dirname } from '../system/files'
import { Settings } from './Settings'

/** Each takes the file that a dialog just chose, so that the next one starts in its folder. */
export const updateExportAudioLocation = rememberFolderIn('exportAudioLocation')
export const updateExportSRTLocation = rememberFolderIn('exportSRTLocation')
export const updateImportFileLocation = rememberFolderIn('importAudioLocation')
export const updateCustomVstLocation = rememberFolderIn('customVstLocation')

type LocationSetting =
  'exportAudioLocation' | 'exportSRTLocation' | 'importAudioLocation' | 'customVstLocation'

function rememberFolderIn(setting: LocationSetting) {
  return (file: string): void => {
    Settings[setting] = dirname(file)
  }
}
