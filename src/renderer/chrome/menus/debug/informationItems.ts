/*
 * Menu items that look something up when clicked and show the answer in a message box. Nothing is
 * queried while the menu is built, so opening it doesn't wait for the system.
 */
import { uriSchemes } from '../../../foundation/constants'
import { showMessageBox } from '../../../foundation/dialogs/nativeDialogs'
import { getApplicationInfoForProtocol, getFileVersion } from '../../../foundation/messages/systemRequests'
import { Settings } from '../../../foundation/settings/Settings'
import { strings } from '../../../resources/strings'
import type { MenuItemTemplate } from '../menuItems'
import { makeSubmenu } from './debugMenuItems'

/**
 * The label also serves as id and as title of the box, so two items need different labels.
 */
const makeInformationItem = (
  label: string,
  getMessage: () => string | Promise<string>,
): MenuItemTemplate => ({
  label,
  id: label,
  // `await` accepts a plain string as well as a promise, which lets the process item return its
  // text directly. The box opens only once the message is there; a rejected lookup would open
  // none, hence the `catch` in the protocol items.
  click: async () => showMessageBox({ title: label, message: await getMessage() }),
})

export const createProtocolInfoMenu = () =>
  makeSubmenu('Protocol Info', 'protocol-info', [
    makeInformationItem(strings.debug.kelvistaInfo, () =>
      describeKelvista().catch(() => 'Kelvista not found'),
    ),
    makeInformationItem(strings.debug.verboloInfo, () => describeVerbolo().catch(() => 'Verbolo not found')),
  ])

export const createProcessInfoItem = () =>
  makeInformationItem(strings.debug.processInfo, () => JSON.stringify(Settings.commandLineArguments))

async function describeKelvista(): Promise<string> {
  // The version is read from the file at this path, so the two requests must run one after the
  // other. If either fails, the caller shows the same "not found" text.
  const { path } = await getApplicationInfoForProtocol(`${uriSchemes.kelvista}://`)
  return JSON.stringify({ kelvistaPath: path, parsedVersion: await getFileVersion(path) }, null, 2)
}

const describeVerbolo = async () =>
  JSON.stringify({ appInfo: await getApplicationInfoForProtocol(`${uriSchemes.verbolo}://`) }, null, 2)
