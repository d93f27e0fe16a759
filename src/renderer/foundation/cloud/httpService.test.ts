/*
 * Tests the calls that carry the user's token against the real services, started in this process
 * together with two extra routes: one echoes, the other always refuses. The user is signed in
 * before the spy on `fetch` is set, and the spy is cleared after each test, so the counts hold
 * only what a test itself has sent. The signed-in state is shared by the tests, which run in
 * order.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import type { Service } from '../../../services/frame/Service'
import { services as realServices } from '../../../services/services'
import { startTestServices } from '../../../services/testing/startTestServices'
import { installNodeTestShim } from '../testing/nodeTestShim'
import { http_service_default as http } from './httpService'
import { getProductInfoHeader } from './productInfo'
import { getVerboloAccessToken } from './serviceTokens'
import { auth_service_default } from './signIn/authService'
import { signInTo } from './testing/signInTo'

const echoService: Service = routes => {
  routes.post('/echo', async call =>
    call.json({ body: await call.req.text(), product: call.req.header('NvxProductInfo') }),
  )
  routes.post('/never', call => call.body(null, 401))
}

const shim = installNodeTestShim()
const services = await startTestServices([...realServices, echoService])
await signInTo(services)
const sent = vi.spyOn(globalThis, 'fetch')
const countSent = (path: string) => sent.mock.calls.filter(([url]) => String(url).endsWith(path)).length

afterEach(() => {
  sent.mockClear()
  vi.useRealTimers()
})
afterAll(() => services.close().then(shim.dispose))

test('calls whose token is refused share one refresh, and each is sent once more', async () => {
  const { token } = await auth_service_default.getAccessToken()
  // Makes the current token one that the services refuse, so all three calls below start with a
  // 401.
  auth_service_default.processAccessToken(`${token}-spoilt`)
  const url = `${services.origin}/echo`
  const answers = await Promise.all([
    http.postWithNvxAuthToken(url, { a: 1 }, true, { headers: getProductInfoHeader() }),
    http.postWithNvxAuthToken(url, 2, false),
    http.postFormWithNvxAuthToken(url, { field: 'three' }),
  ])
  expect(answers).toEqual([
    {
      body: '{"a":1}',
      product: expect.stringMatching(
        /^product=VERBOLO,productVersion=[\d.]+,productLocale=.+,platform=[A-Z]+,/,
      ),
    },
    null,
    { body: expect.stringContaining('three') },
  ])
  // Three calls sent twice make six, with a single refresh between them.
  expect([countSent('/echo'), countSent('/oauth/token')]).toEqual([6, 1])
})

test('a second refusal is the outcome, and that of a stream is handed back untouched', async () => {
  const url = `${services.origin}/never`
  await expect(http.postWithNvxAuthToken(url, {})).rejects.toMatchObject({ status: 401, url })
  expect((await http.postWithNvxAuthTokenStream(url, '{}')).status).toBe(401)
  // The first call is sent twice around one refresh. The stream's `fetch` resolves with the 401
  // instead of throwing, so it adds one request and no refresh.
  expect([countSent('/never'), countSent('/oauth/token')]).toEqual([3, 1])
})

test('a service token is shared for a minute by one user, by service and type; a failure is not kept', async () => {
  // Only the clock is faked; the requests still go over real connections and need real timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  const [first, second] = await Promise.all([
    getVerboloAccessToken('deepgram'),
    getVerboloAccessToken('deepgram'),
  ])
  expect(second).toBe(first)
  expect(await getVerboloAccessToken('deepgram', 'live')).not.toEqual(first)
  // At exactly 60,000 ms the kept token still counts; one millisecond later a new one is fetched.
  vi.advanceTimersByTime(60_000)
  expect(await getVerboloAccessToken('deepgram')).toBe(first)
  vi.advanceTimersByTime(1)
  const last = await getVerboloAccessToken('deepgram')
  expect(last).not.toEqual(first)
  await signInTo(services)
  expect(await getVerboloAccessToken('deepgram')).not.toEqual(last)

  sent.mockClear()
  for (const _ of [1, 2])
    await expect(getVerboloAccessToken('unknown')).rejects.toMatchObject({ status: 400 })
  // One request for each attempt: the failure wasn't kept, and a 400 doesn't lead to a second try
  // as a 401 would.
  expect(sent).toHaveBeenCalledTimes(2)
})
