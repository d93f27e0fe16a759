import { invokableCommands } from '../../renderer/foundation/messages/requestNames'
import {
  getApplicationInfoForProtocol,
  getFileVersion,
} from '../../renderer/foundation/messages/systemRequests'
import { shell } from '../preamble'
import type { RunningDeployment } from '../startup/startDeployment'
import { openExternal } from './externalAddresses'

/** Answers what the editor's page asks of the operating system. */
export function registerPageRequests(deployment: RunningDeployment) {
  const { messages, system } = shell
  messages.handle(invokableCommands.openExternal, (_event, address: string) => {
    deployment.announce(address)
    return openExternal(address)
  })
  messages.handle(invokableCommands.getPath, (_event, name: string) => system.getPath(name))
  messages.handle(invokableCommands.getApplicationInfoForProtocol, (_event, address: string) =>
    getApplicationInfoForProtocol(address),
  )
  messages.handle(invokableCommands.getMicrophoneAccessStatus, () => system.getMicrophoneAccess())
  messages.handle(invokableCommands.askForMicrophoneAccess, () => system.askForMicrophoneAccess())
  messages.handle(invokableCommands.getDefaultMicrophone, () => system.getDefaultMicrophone())
  messages.handle(invokableCommands.renewSoundConnection, () => system.renewSoundConnection())
  messages.handle(invokableCommands.getFileVersion, (_event, path: string) => getFileVersion(path))
  messages.handle(invokableCommands.checkDiskSpace, (_event, path: string) => system.getFreeDiskSpace(path))
  messages.handle(invokableCommands.resolveProxyUrl, () => {
    throw new Error('The proxy of an address is known to the browser only')
  })
}
