import { hash } from 'node:crypto'
import { expect, test } from 'vitest'
import { authCallbackUri, builtInRegistration } from '../../protocols/signIn'
import { startTestServices } from '../testing/startTestServices'

test('a token is had only with the announced challenge, its verifier and its code, and once', async () => {
  await using services = await startTestServices()
  const challenge = hash('sha256', 'verifier', 'base64url')
  const client = {
    client_id: builtInRegistration.clientId,
    redirect_uri: `${services.origin}/login-complete?launchUrl=${authCallbackUri}`,
  }
  const query = { ...client, response_type: 'code', code_challenge_method: 'S256', code_challenge: challenge }
  const authorize = (change = {}) =>
    services.fetch(`/authorize?${new URLSearchParams({ ...query, ...change })}`)

  expect((await authorize()).status).toBe(400)
  services.announceChallenge(challenge)
  for (const change of [
    { code_challenge: 'my own' },
    { code_challenge_method: 'plain' },
    { redirect_uri: 'https://evil.example/' },
  ]) {
    expect((await authorize(change)).status).toBe(400)
  }
  const landing = await (await authorize()).text()
  const code = landing.match(`url=${authCallbackUri}\\?code=([\\w-]+)`)![1]
  expect((await services.fetch(`/login-complete?launchUrl=javascript:alert(1)&code=${code}`)).status).toBe(
    400,
  )

  const grant = { ...client, grant_type: 'authorization_code', code, code_verifier: 'verifier' }
  const redeem = async (change = {}) =>
    (await services.fetch('/oauth/token', { method: 'POST', body: JSON.stringify({ ...grant, ...change }) }))
      .status
  for (const change of [
    { code: 'guessed' },
    { code_verifier: challenge },
    { client_id: 'other' },
    { grant_type: 'refresh_token', refresh_token: 'guessed' },
    { grant_type: 'refresh_token' },
  ]) {
    expect(await redeem(change)).toBe(400)
  }
  expect([await redeem(), await redeem(), (await authorize()).status]).toEqual([200, 400, 400])
})
