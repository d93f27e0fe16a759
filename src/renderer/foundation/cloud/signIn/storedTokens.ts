import { app_info_default } from '../../appInfo'
import { getNodeShimForCurrentThread } from '../../system/nodeShim'

// The tokens in the credential store. Its failures are only logged: without one, a sign-in still lasts for this run.

const prefix = `norvane-verbolo-${app_info_default.channel}`
const services = { access: `${prefix}-oauthtoken`, refresh: `${prefix}-oauthrefresh` }
type TokenKind = keyof typeof services

export const storeToken = (kind: TokenKind, token: string | undefined) =>
  setPassword(services[kind], getNodeShimForCurrentThread().os.username(), token)

export async function setPassword(service: string, account: string, secret: string | undefined) {
  if (!secret) return console.warn('Tried to set invalid empty password for service:', service)
  const { keyring, buffer } = getNodeShimForCurrentThread()
  try {
    await keyring.setPassword(service, account, buffer.fromString(secret))
  } catch (error) {
    console.error('keyring error setting password:', error)
  }
}

export async function readToken(kind: TokenKind): Promise<string | undefined> {
  const { keyring, os } = getNodeShimForCurrentThread()
  try {
    const secret = await keyring.getPassword(services[kind], os.username())
    return secret && new TextDecoder().decode(secret)
  } catch (error) {
    const what = kind === 'access' ? 'Access' : 'Refresh'
    console.warn(`${what} token retrieval failed, keyring error getting password:`, error)
    return undefined
  }
}

export async function removeToken(kind: TokenKind) {
  const { keyring, os } = getNodeShimForCurrentThread()
  try {
    await keyring.deletePassword(services[kind], os.username())
  } catch (error) {
    console.warn(`Removing ${kind} token from keyring failed`, error)
  }
}
