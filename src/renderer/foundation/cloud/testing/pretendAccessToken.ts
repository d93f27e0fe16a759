import { vi } from 'vitest'
import { auth_service_default } from '../signIn/authService'

/** For tests that need a token but no service. The returned function ends it. */
export function pretendAccessToken(token = 'made-up token'): () => void {
  const spy = vi.spyOn(auth_service_default, 'getAccessToken')
  spy.mockResolvedValue({ token, expirationInSeconds: 60 })
  return () => spy.mockRestore()
}
