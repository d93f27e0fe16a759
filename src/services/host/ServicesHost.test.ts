import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { builtInRegistration } from '../../protocols/signIn'
import { ServicesHost } from './ServicesHost'

test('when the process dies, what waits fails, and the next request finds a clean one that knows the token', async () => {
  const workFolder = mkdtempSync(join(tmpdir(), 'verbolo-services-'))
  const host = await ServicesHost.start({
    pageOrigin: 'http://page.localhost',
    workFolder,
    loginName: 'ada',
    shortcuts: [],
  })
  onTestFinished(() => host.close().then(() => rmSync(workFolder, { recursive: true })))
  const { origin, account } = host.setup
  const post = (path: string, body: object, token = '') =>
    fetch(origin + path, {
      method: 'POST',
      body: JSON.stringify(body),
      headers: { authorization: `Bearer ${token}`, connection: 'close' },
    })
  const signIn = await post('/oauth/token', {
    grant_type: 'refresh_token',
    client_id: builtInRegistration.clientId,
    refresh_token: account.refreshToken,
  })
  const { access_token: token } = await signIn.json()
  const askForToken = () => post('/api/v1/tokens/transcription', { serviceName: 'deepgram' }, token)
  const listFiles = () => readdirSync(workFolder, { recursive: true }).join()
  writeFileSync(join(workFolder, readdirSync(workFolder)[0]!, 'upload'), 'a voice')

  const first = host.processId!
  process.kill(first, 'SIGKILL')
  // Each is answered by the next process or fails, depending on when the death is noticed. None may hang.
  await Promise.allSettled([askForToken(), askForToken(), askForToken()])
  await expect.poll(async () => (await askForToken()).status).toBe(200)
  expect(host.processId).not.toBe(first)
  expect(listFiles()).not.toContain('upload')

  await host.close()
  expect(listFiles()).toBe('')
})
