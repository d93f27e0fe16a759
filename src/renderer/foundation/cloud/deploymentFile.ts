import { pageNames } from '../../../protocols/helpPages'
import { getClaimNames } from '../../../protocols/signIn'
import {
  addressSettings,
  configurationIds,
  type Deployment,
  environmentNames,
  localServices,
  recordOf,
} from './deployment'

type Reader = (value: unknown, name: string) => string

/**
 * Reads a deployment with real addresses, or throws a sentence that names the member at fault. The file is a JSON
 * object with the members of `Deployment`, but:
 * - a value in `perEnvironmentConfigs` may be one text for all environments, and the configuration ids may be left out;
 * - `claimNamespace` stands in place of `auth0Claims`;
 * - `localOverrideConfigs` and `furtherOrigins` may be left out, and so may a page of `Urls`: the redirect page of the
 *   maker's site is then asked for it.
 */
export function parseDeployment(json: string): Deployment {
  const file = readRecord(JSON.parse(json), 'The deployment')
  const configs = readRecord(file.perEnvironmentConfigs, 'perEnvironmentConfigs')
  const overrides = readRecord(file.localOverrideConfigs ?? {}, 'localOverrideConfigs')
  const pages = readRecord(file.Urls ?? {}, 'Urls')
  const furtherOrigins = Object.values(readRecord(file.furtherOrigins ?? [], 'furtherOrigins'))
  const optional = (name: string, read: Reader) =>
    file[name] === undefined ? undefined : read(file[name], name)

  const perEnvironmentConfigs = {
    ...recordOf(addressSettings, key => readPerEnvironment(configs[key], key, readAddress)),
    ...recordOf(Object.keys(configurationIds) as (keyof typeof configurationIds)[], key =>
      readPerEnvironment(configs[key] ?? configurationIds[key], key, readText),
    ),
    oAuthClientId: readPerEnvironment(configs.oAuthClientId, 'oAuthClientId', readText),
  }
  const site = perEnvironmentConfigs.norvaneBaseUrl.live
  return {
    isBuiltIn: false,
    perEnvironmentConfigs,
    localOverrideConfigs: recordOf(
      localServices.filter(key => overrides[key]),
      key => readAddress(overrides[key], key),
    ),
    deepgramUrl: readAddress(file.deepgramUrl, 'deepgramUrl'),
    auth0Audience: readText(file.auth0Audience, 'auth0Audience'),
    auth0Claims: getClaimNames(readText(file.claimNamespace, 'claimNamespace')),
    Urls: recordOf(pageNames, name =>
      readAddress(pages[name] ?? `${site}/redirect.asp?target=${name}`, name),
    ),
    furtherOrigins: furtherOrigins.map(origin => readAddress(origin, 'furtherOrigins')),
    analyticsEventUrl: optional('analyticsEventUrl', readAddress),
    featureFlagUrl: optional('featureFlagUrl', readAddress),
    analyticsDevApiKey: optional('analyticsDevApiKey', readText),
    analyticsLiveApiKey: optional('analyticsLiveApiKey', readText),
    crashReportUrl: optional('crashReportUrl', readAddress),
    updateFeedUrl: optional('updateFeedUrl', readAddress),
    updatePublicKey: file.updateFeedUrl ? readText(file.updatePublicKey, 'updatePublicKey') : undefined,
  }
}

const readPerEnvironment = (value: unknown, name: string, read: Reader) =>
  recordOf(environmentNames, environment =>
    typeof value === 'object' && value
      ? read(Reflect.get(value, environment), `${name}.${environment}`)
      : read(value, name),
  )

function readRecord(value: unknown, name: string): Record<string, unknown> {
  if (typeof value !== 'object' || !value) throw new Error(`${name} must be an object.`)
  return value as Record<string, unknown>
}

function readText(value: unknown, name: string): string {
  if (typeof value !== 'string' || !value) throw new Error(`${name} must be a text.`)
  return value
}

/** Tokens and sound go to these addresses: in the clear only where they stay on this computer. */
function readAddress(value: unknown, name: string): string {
  const text = readText(value, name)
  const address = URL.parse(text)
  const isLocal = /^(127\.0\.0\.1|(.+\.)?localhost)$/.test(address?.hostname ?? '')
  if (address?.protocol === 'https:' || (address?.protocol === 'http:' && isLocal)) return text
  throw new Error(`${name} must be an https address, or an http address of this computer.`)
}
