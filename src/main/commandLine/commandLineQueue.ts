import { sendCommand } from '../../renderer/foundation/commands/commandBus'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { CommandLines, withFullProjectPaths } from './CommandLines'

export const commandLines = new CommandLines(
  withFullProjectPaths(process.argv, process.cwd()),
  Settings,
  args => sendCommand('sendCommandLineArguments', args),
)
