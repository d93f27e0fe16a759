import { sendCommand } from '../renderer/foundation/commands/commandBus'
import { Settings } from '../renderer/foundation/settings/Settings'
import { CommandLines } from './CommandLines'

export const commandLines = new CommandLines(process.argv, Settings, args =>
  sendCommand('sendCommandLineArguments', args),
)
