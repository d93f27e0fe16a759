import { connectionTestPath } from '../../../protocols/serviceTokens'
import { sendLocalCommand } from '../commands/commandBus'
import { statusCodes } from '../constants'
import { Settings } from '../settings/Settings'
import { isE2eTestMode } from '../system/environment'
import { makeRequestAsync, ResponseError } from './http'
import { setIsOnline, useSigninStore } from './signIn/useSigninStore'

const ATTEMPT_TIMEOUT_MS = 5000
const ATTEMPT_LIMIT = 10

let retryCount = 0

export const getVerboloConnectionTestUrl = () => new URL(connectionTestPath, Settings.accessTokenBaseUrl).href

/** Whether the services answered the last check. What the system says of its network doesn't count. */
export const isOnline = () => useSigninStore.getState().isOnline

/** Asks the services, and shows or hides the offline bar. While they don't answer, it asks again by itself. */
export async function attemptConnect(): Promise<boolean> {
  const isReached =
    (await isReachable(getVerboloConnectionTestUrl())) || (await isReachable(Settings.profileApiBaseUrl))
  if (!isReached && isOnline()) console.info('Detected app is offline')
  setIsOnline(isReached)
  sendLocalCommand('showAppOfflineBar', !isReached)
  if (isReached) retryCount = 0
  else setTimeout(retry, ATTEMPT_TIMEOUT_MS)
  return isReached
}

/** Checks now, and for the life of the page whenever the network comes or goes. Ends with the first check; never fails. */
export function watchOnlineStatus(): Promise<void> {
  for (const event of ['online', 'offline']) addEventListener(event, check)
  return check()
}

async function check() {
  await attemptConnect().catch(error => console.error('Error while checking system online status', error))
}

function retry() {
  if (retryCount >= ATTEMPT_LIMIT) return
  retryCount++
  void check()
}

async function isReachable(url: string): Promise<boolean> {
  if (isE2eTestMode()) return true
  try {
    await makeRequestAsync({ url, suppressErrorLogging: true }, false)
    return true
  } catch (error) {
    return error instanceof ResponseError && error.status === statusCodes.notFound
  }
}
