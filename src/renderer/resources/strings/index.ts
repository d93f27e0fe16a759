// Every text that the application shows, in one table; each topic has its own file.
import { accountStrings } from './account'
import { alignmentStrings } from './alignment'
import { applicationStrings } from './application'
import { createStrings } from './create'
import { debugStrings } from './debug'
import { editingStrings } from './editing'
import { effectStrings } from './effects'
import { errorStrings } from './errors'
import { findStrings } from './find'
import { generateAudioStrings } from './generateAudio'
import { generateAvatarStrings } from './generateAvatar'
import { generateScriptStrings } from './generateScript'
import { helpStrings } from './help'
import { importExportStrings } from './importExport'
import { languageNameStrings } from './languageNames'
import { menuStrings } from './menus'
import { modelDownloadStrings } from './modelDownloads'
import { projectFileStrings } from './projectFiles'
import { recordingStrings } from './recording'
import { settingsStrings } from './settings'
import { translationStrings } from './translation'
import { updateStrings } from './updates'
import { videoEditorStrings } from './videoEditor'

export const strings = {
  ...applicationStrings,
  ...accountStrings,
  ...projectFileStrings,
  ...recordingStrings,
  ...updateStrings,
  ...menuStrings,
  ...settingsStrings,
  ...helpStrings,
  ...findStrings,
  ...editingStrings,
  ...effectStrings,
  ...importExportStrings,
  ...videoEditorStrings,
  ...createStrings,
  ...generateScriptStrings,
  ...generateAudioStrings,
  ...generateAvatarStrings,
  ...translationStrings,
  ...languageNameStrings,
  ...alignmentStrings,
  ...modelDownloadStrings,
  ...errorStrings,
  ...debugStrings,
}
