import type { TokenAnswer, TokenRequest } from '../../../../protocols/signIn'
import { getOauthTokenUrl } from '../../settings/cloudEnvironments'
import { makeRequestAsync } from '../http'

export async function requestTokens(body: TokenRequest): Promise<TokenAnswer> {
  const answer = await makeRequestAsync<TokenAnswer>({
    url: getOauthTokenUrl(),
    method: 'POST',
    json: true,
    body,
    suppressErrorLogging: true,
  })
  if (!answer?.access_token) throw new Error('The sign-in service has sent no access token')
  return answer
}
