/*
 * Checks what becomes of a profile answer, with `fetch` and the signed-in user replaced, and how
 * picture addresses are rewritten. A member of the wrong type empties the whole profile, even
 * where the name is good.
 */
import { expect, test, vi } from 'vitest'
import { getUserProfile, withoutStockPicture } from './profileService'
import { auth_service_default } from './signIn/authService'

test.each([
  [
    { displayName: 'Ada', profileImageUrl: null },
    { displayName: 'Ada', profileImageUrl: '' },
  ],
  [{ displayName: { first: 'Ada' } }, {}],
  [{ displayName: 'Ada', profileImageUrl: 7 }, {}],
])('the answer %j gives the profile %j', async (answer, profile) => {
  vi.spyOn(auth_service_default, 'getAuthInfo').mockReturnValue({ norvaneId: '1', email: '' })
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json(answer))
  expect(await getUserProfile()).toEqual(profile)
})

// The host decides: `gravatar.com` in the path changes nothing, and neither does a text that can't
// be parsed.
test.each([
  ['https://www.gravatar.com/avatar/1?d=mm&s=80', 'https://www.gravatar.com/avatar/1?d=404&s=80'],
  ['https://pictures.example/gravatar.com?d=mm', 'https://pictures.example/gravatar.com?d=mm'],
  ['no address', 'no address'],
])('the picture %s is asked for as %s', (given, asked) => expect(withoutStockPicture(given)).toBe(asked))
