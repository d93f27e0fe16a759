import { getProfilePath, type UserProfile } from '../../protocols/profile'
import { isSameSecret } from '../frame/isSameSecret'
import { Refusal } from '../frame/Refusal'
import type { Service } from '../frame/Service'

/** The client sends no token here: the account's id is the secret. */
export const profileService: Service = (routes, { account }) => {
  routes.get(
    getProfilePath(':id'),
    call => {
      if (!isSameSecret(call.req.param('id'), account.id)) throw new Refusal(404, 'No such profile.')
      return call.json({ displayName: account.loginName } satisfies UserProfile)
    },
    { access: 'anyone' },
  )
}
