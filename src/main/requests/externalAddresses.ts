import { uriSchemes } from '../../renderer/foundation/constants'
import { showMessageBox } from '../../renderer/foundation/dialogs/nativeDialogs'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { strings } from '../../renderer/resources/strings'
import { shell } from '../preamble'

const webSchemes = ['http:', 'https:', 'mailto:']
const ownSchemes = [`${uriSchemes.kelvista.toLowerCase()}:`, `${uriSchemes.verbolo.toLowerCase()}:`]

/**
 * Opens an address that the application itself chose. Other schemes could start any program with any argument. Where no
 * browser opens, the user gets a web address to copy.
 */
export async function openExternal(address: string): Promise<void> {
  await open(address, [...webSchemes, ...ownSchemes])
}

/** Opens an address that a page from outside chose; failures are logged. */
export function openWebAddress(address: string) {
  open(address, webSchemes).catch(error => console.error('Unable to open an address', error))
}

async function open(address: string, schemes: readonly string[]) {
  const { protocol } = new URL(address)
  if (!schemes.includes(protocol)) throw new Error(`Addresses of the scheme "${protocol}" are not opened`)
  try {
    await shell.system.openExternal(address)
  } catch (error) {
    if (Settings.headlessMode || !/^https?:$/.test(protocol)) throw error
    console.error('Unable to open a browser', error)
    await offerAddress(address)
  }
}

/** The user may have a browser that the system doesn't know of. */
async function offerAddress(address: string) {
  const { noBrowserTitle, noBrowserMessage, copyAddress } = strings.errorMessage
  const { response } = await showMessageBox({
    type: 'error',
    title: noBrowserTitle,
    message: noBrowserMessage,
    detail: address,
    buttons: [copyAddress, strings.close],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  })
  if (response === 0) await shell.clipboard.writeText(address)
}
