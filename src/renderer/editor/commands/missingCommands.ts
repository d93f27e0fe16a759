import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { showInfoDialog } from '../../foundation/dialogs/inWindowDialogs'

const tell = (title: string, subtitle: string) => () =>
  showInfoDialog(title, { subtitle, allowCancel: false })

/** What the window offers and the editor can't do says so. */
export const missingCommands: CommandHandlers = {
  addWordToDictionary: tell('Pronunciation Dictionary', 'There is no pronunciation dictionary yet.'),
}
