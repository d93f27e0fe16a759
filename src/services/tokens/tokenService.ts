import {
  connectionTestPath,
  type ServiceToken,
  type ServiceTokenRequest,
  serviceTokenPath,
} from '../../protocols/serviceTokens'
import { readJson } from '../frame/bodies'
import { Refusal } from '../frame/Refusal'
import type { Service } from '../frame/Service'

/** Its tokens open the routes whose access is "transcription", and no others. */
export const tokenService: Service = (routes, { tokens }) => {
  routes.get(connectionTestPath, call => call.body(null, 204), { access: 'anyone' })

  routes.post(serviceTokenPath, async call => {
    const { serviceName } = await readJson<ServiceTokenRequest>(call)
    if (serviceName !== 'deepgram') throw new Refusal(400, 'There are no tokens for this service.')
    const { token, expiresAt } = await tokens.issue('transcription')
    return call.json({ accessToken: token, expirationDate: expiresAt } satisfies ServiceToken)
  })
}
