import { attemptConnect } from '../../foundation/cloud/onlineStatus'
import { sendCommand } from '../../foundation/commands/commandBus'
import { showRetryDialog } from '../../foundation/dialogs/nativeDialogs'
import { strings } from '../../resources/strings'

/** Nobody can sign in while the services don't answer: the user tries again until they do, or quits. */
export async function askWhileOffline(): Promise<void> {
  while (await showRetryDialog(strings.notificationBarOffline)) {
    if (await attemptConnect().catch(() => false)) return
  }
  sendCommand('quit')
}
