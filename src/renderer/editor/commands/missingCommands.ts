import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { showInfoDialog } from '../../foundation/dialogs/inWindowDialogs'

const tell = (title: string, subtitle: string) => () =>
  showInfoDialog(title, { subtitle, allowCancel: false })

const tellOfRecording = tell('Record', "Verbolo can't record yet.")

/** What the window offers and the editor can't do says so. */
export const missingCommands: CommandHandlers = {
  record: tellOfRecording,
  toggleRecording: tellOfRecording,
  addWordToDictionary: tell('Pronunciation Dictionary', 'There is no pronunciation dictionary yet.'),
}
