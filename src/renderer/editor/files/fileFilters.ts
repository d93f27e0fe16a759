import {
  audioFileExtensions,
  fileExtensions,
  textFileExtensions,
  videoFileExtensions,
} from '../../foundation/constants'

/** What the dialogs for opening, saving and importing offer. */
export const fileFilters = {
  verboloProject: [{ name: 'Verbolo Project', extensions: [fileExtensions.verbolo] }],
  import: [
    {
      name: 'Supported Files',
      extensions: [...audioFileExtensions, ...videoFileExtensions, ...textFileExtensions],
    },
  ],
  text: [{ name: 'Text Files', extensions: ['txt'] }],
  debugText: [{ name: 'JSON', extensions: ['json'] }],
  vst3: [{ name: 'VST3 Plugins', extensions: ['vst3'], includesFolders: true }],
  all: [{ name: 'All Files', extensions: ['*'] }],
}
