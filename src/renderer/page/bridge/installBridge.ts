import { createPageFenra } from '../../../engine/page/createPageFenra'
import { connectToShell, runBridge } from '../../../shell/page/connectToShell'
import { configureLogging } from '../../foundation/logging'
import { installPageShim } from '../../foundation/nodeShim'
import { bridgeChannels, type PageFacts } from './bridgeProtocol'
import { createMediaTransport } from './createMediaTransport'
import { createSystemShim } from './createSystemShim'

/**
 * Puts `verboloNodeShim` on the window: the page's only road out of its sandbox. It has to be the page's first
 * import, because the modules after it read the settings as they load.
 */
runBridge(() => {
  const page = connectToShell()
  const { messenger } = page
  const facts: PageFacts = messenger.sendSync(bridgeChannels.facts)
  const system = createSystemShim(page, facts)
  configureLogging(line => messenger.send(bridgeChannels.log, line), system.util.inspect)
  const { isPackaged, cspNonce } = facts
  const fenra = createPageFenra(createMediaTransport(messenger))
  const shim = { ...system, messenger, crash: page.crash, isPackaged, cspNonce, fenra }
  installPageShim(shim)
})
