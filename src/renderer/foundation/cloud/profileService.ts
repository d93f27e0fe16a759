import { getProfilePath, type UserProfile } from '../../../protocols/profile'
import { Settings } from '../settings/Settings'
import { makeRequestAsync } from './http'
import { auth_service_default } from './signIn/authService'

/** Of the signed-in user. Never fails: a profile that can't be had is empty. */
export async function getUserProfile(): Promise<UserProfile> {
  try {
    const url = Settings.profileApiBaseUrl + getProfilePath(auth_service_default.getAuthInfo().norvaneId)
    const answer = await makeRequestAsync<UserProfile>({ url, method: 'GET', json: true })
    const displayName = answer?.displayName ?? ''
    const profileImageUrl = answer?.profileImageUrl ?? ''
    // Every page draws them, so anything else would end the application at each start.
    if (!answer || typeof displayName !== 'string' || typeof profileImageUrl !== 'string')
      throw new Error('The answer holds no profile')
    return { displayName, profileImageUrl: profileImageUrl && withoutStockPicture(profileImageUrl) }
  } catch (error) {
    console.warn('Error fetching profile', error)
    return {}
  }
}

/** Gravatar has a picture even for who has none. Told so, it fails instead, and the avatar shows the initials. */
export function withoutStockPicture(imageUrl: string): string {
  const address = URL.parse(imageUrl)
  if (!address) console.warn('Error trying to coerce profile image')
  if (!address?.host.includes('gravatar.com')) return imageUrl
  address.searchParams.set('d', '404')
  return address.href
}
