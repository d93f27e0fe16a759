import { registerHandler } from '../../renderer/foundation/commands/commandBus'
import { invokableCommands } from '../../renderer/foundation/messages/requestNames'
import type { MainMessages } from '../../shell/Shell'
import { AlignerInstaller } from './AlignerInstaller'

export function registerAlignerInstaller(messages: MainMessages): void {
  const installer = new AlignerInstaller()
  registerHandler('installAligner', (_event, code) => void installer.installAlignerForLanguage(code))
  messages.handle(invokableCommands.waitForAlignerInstall, (_event, code: string) =>
    installer.waitForAlignerInstallForLanguage(code),
  )
  messages.handle(invokableCommands.alignerIsReady, (_event, code: string) =>
    installer.isAlignerReadyForLanguage(code),
  )
}
