export const getProfilePath = (norvaneId: string) => `/api/v1/profiles/${norvaneId}/default`

/** An empty one stands for a profile that is missing. */
export interface UserProfile {
  displayName?: string
  profileImageUrl?: string
}
