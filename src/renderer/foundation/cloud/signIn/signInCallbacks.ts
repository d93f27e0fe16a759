import { uriSchemes } from '../../constants'
import { authCallbackPath, logoutAuthCallbackPath } from '../../settings/cloudEnvironments'

/**
 * Addresses with which the browser returns from a sign-in or sign-out. They hold a one-time code, so they stay in
 * memory and reach neither a setting nor a log.
 */
const callbackPrefixes = [authCallbackPath, logoutAuthCallbackPath].map(
  host => `${uriSchemes.verbolo}://${host}`,
)

export function isSignInCallback(argument: unknown): argument is string {
  return (
    typeof argument === 'string' && callbackPrefixes.some(prefix => argument.toLowerCase().startsWith(prefix))
  )
}

export function withoutSignInCallbacks<Value>(value: Value): Value {
  return Array.isArray(value) ? (value.filter(item => !isSignInCallback(item)) as Value) : value
}
