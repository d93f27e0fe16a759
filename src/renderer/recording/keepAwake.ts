import { sendCommand } from '../foundation/commands/commandBus'

/** A window that is covered or minimised goes on recording. */
export function keepAwake(isOn: boolean): void {
  sendCommand('preventSleep', isOn)
  sendCommand('preventBackgroundThrottling', isOn)
}
