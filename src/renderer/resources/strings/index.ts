// Every text that the application shows, in one table; each topic has its own file.
import { accountStrings } from './account'
import { alignmentStrings } from './alignment'
import { applicationStrings } from './application'
import { errorStrings } from './errors'
import { projectFileStrings } from './projectFiles'
import { recordingStrings } from './recording'
import { updateStrings } from './updates'

export const strings = {
  ...applicationStrings,
  ...accountStrings,
  ...projectFileStrings,
  ...recordingStrings,
  ...updateStrings,
  ...alignmentStrings,
  ...errorStrings,
}
