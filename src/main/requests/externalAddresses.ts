import { uriSchemes } from '../../renderer/foundation/constants'
import { shell } from '../preamble'

const webSchemes = ['http:', 'https:', 'mailto:']
const ownSchemes = [`${uriSchemes.kelvista.toLowerCase()}:`, `${uriSchemes.verbolo.toLowerCase()}:`]

/** Opens an address that the application itself chose. Other schemes could start any program with any argument. */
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
  await shell.system.openExternal(address)
}
