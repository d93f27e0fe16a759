import { OAuth2Server } from 'oauth2-mock-server'
import { authCallbackUri, getClaimNames, scopes } from '../../../../protocols/signIn'
import { exampleDeployment } from './exampleDeployment'

/** A sign-in service that others wrote, and the text of a deployment file that names it. */
export async function startOAuthServer() {
  const server = new OAuth2Server(undefined, undefined, { endpoints: { token: '/oauth/token' } })
  await server.issuer.keys.generate('ES256')
  await server.start(0, '127.0.0.1')
  const origin = `http://127.0.0.1:${server.address().port}`
  const { norvaneId, email } = getClaimNames(exampleDeployment.claimNamespace)
  const addresses = { stsBaseUrl: origin, accessTokenBaseUrl: origin, profileApiBaseUrl: origin }

  const service = {
    origin,
    deployment: JSON.stringify({
      ...exampleDeployment,
      perEnvironmentConfigs: { ...exampleDeployment.perEnvironmentConfigs, ...addresses },
    }),
    /** Put into the tokens from now on. */
    claims: {} as Record<string, unknown>,
    /** Of the token address from now on. */
    status: 200,
    grants: [] as string[],
    /** Every code, verifier and token that has passed. */
    secrets: [] as string[],
    /** Does what a browser and the landing page do, and gives the address that they hand to the application. */
    async authorize(address: string) {
      const response = await fetch(address, { redirect: 'manual' })
      return `${authCallbackUri}?code=${new URL(response.headers.get('location')!).searchParams.get('code')}`
    },
    stop: () => server.stop(),
  }
  server.service.on('beforeTokenSigning', ({ payload }) => {
    const user = { [norvaneId]: 'id-1', [email]: 'zoë@example.com', scope: scopes.toReversed().join(' ') }
    Object.assign(payload, user, { jti: crypto.randomUUID() }, service.claims)
  })
  server.service.on('beforeResponse', (response, { body: request }) => {
    const passed: Record<string, string> = { ...request, ...response.body }
    service.grants.push(passed.grant_type!)
    service.secrets.push(
      ...['code', 'code_verifier', 'access_token', 'refresh_token'].flatMap(key => passed[key] ?? []),
    )
    response.statusCode = service.status
  })
  return service
}
