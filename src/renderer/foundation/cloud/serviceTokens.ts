/*
 * Fetches tokens for single services and shares each request among callers for a while. The map
 * holds promises rather than answers, so callers who come while a request is running wait for the
 * same one.
 */
import {
  type ServiceToken,
  type ServiceTokenRequest,
  serviceTokenPath,
} from '../../../protocols/serviceTokens'
import { minuteInMilliseconds, secondInMilliseconds } from '../constants'
import { Settings } from '../settings/Settings'
import { http_service_default } from './httpService'
import { whenSignedOut } from './signIn/useSigninStore'

/** From the start of a request: the many recognisers of one transcription share it. */
const cacheTimeoutInMs = minuteInMilliseconds

const cachedTokenRequests = new Map<string, { startedAt: number; answer: Promise<ServiceToken> }>()
// The next person must not be given tokens that were fetched for the last one.
whenSignedOut(() => cachedTokenRequests.clear())

export const tokenServiceUrl = () => Settings.accessTokenBaseUrl + serviceTokenPath

export async function getTokenFromCacheOrService(serviceName: string, transcriptionType?: string) {
  const key = `${serviceName}-${transcriptionType}`
  let request = cachedTokenRequests.get(key)
  // Age counts from the start of the request; one exactly as old as the limit is still used.
  if (!request || Date.now() - request.startedAt > cacheTimeoutInMs) {
    request = { startedAt: Date.now(), answer: requestToken({ serviceName, transcriptionType }) }
    cachedTokenRequests.set(key, request)
  }
  try {
    return await request.answer
  } catch (error) {
    // A late failure must not remove a newer request that has taken its place under the key.
    if (cachedTokenRequests.get(key) === request) cachedTokenRequests.delete(key)
    console.error('getVerboloAccessToken failed:', error)
    throw error
  }
}

/** A short-lived token for a service that doesn't know the user's sign-in. */
export async function getVerboloAccessToken(serviceName: string, transcriptionType?: string) {
  const answer = await getTokenFromCacheOrService(serviceName, transcriptionType)
  const { expirationDate } = answer
  // In whole seconds: at 1005, an expiration of 1000 gives 5. It leads to a warning, and the token
  // is returned all the same.
  const overdue = Math.floor(Date.now() / secondInMilliseconds) - expirationDate
  if (overdue > 0) {
    console.warn(`Detected access token is expired by ${overdue} seconds. Expiration: ${expirationDate}`)
  }
  if (Settings.sendBadAccessToken) answer.accessToken = 'bad-access-token'
  return answer
}

async function requestToken(request: ServiceTokenRequest): Promise<ServiceToken> {
  const answer = await http_service_default.postWithNvxAuthToken<ServiceToken>(tokenServiceUrl(), request)
  // Thrown inside the cached promise, so an empty answer is removed like any other failure.
  if (!answer) throw new Error('The cached token request gave no answer')
  return answer
}
