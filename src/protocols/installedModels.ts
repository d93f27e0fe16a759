/** Only the services on this computer answer this, to the user's token: what they can do with what is installed. */
export const installedModelsPath = '/verbolo/installed-models'

export interface InstalledModels {
  recognition: InstalledRecognition
}

export interface InstalledRecognition {
  /** The rough one knows only English, and gets many words wrong. `npm run models` fetches the good one. */
  recognizer: 'good' | 'rough' | 'none'
  /** About how long each takes on this computer, in proportion to the sound. */
  processingFactors: { transcription: number; postProcessing: number }
}
