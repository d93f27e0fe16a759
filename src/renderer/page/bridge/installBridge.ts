import { createPageFenra } from '../../../engine/page/createPageFenra'
import { connectToShell, runBridge } from '../../../shell/page/connectToShell'
import type { PageMessenger } from '../../../shell/Shell'
import { configureLogging } from '../../foundation/system/logging'
import { installPageShim } from '../../foundation/system/nodeShim'
import { bridgeChannels, type PageFacts } from './bridgeProtocol'
import { createMediaTransport } from './createMediaTransport'
import { createOsUtil } from './createOsUtil'
import { createSystemShim } from './createSystemShim'

/**
 * Puts `verboloNodeShim` on the window: the page's only road out of its sandbox. It has to be the page's first
 * import, because the modules after it read the settings as they load.
 */
runBridge(() => {
  const page = connectToShell()
  const { messenger } = page
  const facts: PageFacts = messenger.sendSync(bridgeChannels.facts)
  useFirstAnswers(messenger, new Map(Object.entries(facts.firstAnswers)))
  const system = createSystemShim(page, facts)
  configureLogging(line => messenger.send(bridgeChannels.log, line), system.util.inspect)
  console.info('The bridge is starting')
  const { crash, closeMenu } = page
  const { isPackaged, cspNonce, logFile } = facts
  const fenra = createPageFenra(createMediaTransport(messenger))
  const osUtil = createOsUtil(messenger, facts)
  const shim = { ...system, messenger, crash, closeMenu, isPackaged, cspNonce, logFile, osUtil, fenra }
  installPageShim(shim)
  console.info('The bridge is in place')
})

/** Each serves once: who asks again wants to know what holds by then. */
function useFirstAnswers(messenger: PageMessenger, answers: Map<string, unknown>) {
  const sendSync = messenger.sendSync.bind(messenger)
  messenger.sendSync = (channel, ...args) => {
    if (!answers.has(channel)) return sendSync(channel, ...args)
    const answer = answers.get(channel)
    answers.delete(channel)
    return answer
  }
}
