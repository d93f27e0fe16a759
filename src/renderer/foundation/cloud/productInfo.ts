/*
 * Describes the application and the system it runs on, and packs that into one request header as
 * `key=value` pairs joined by commas, in the order in which the object lists them.
 */
import { app_info_default } from '../appInfo'
import { getNodeShimForCurrentThread } from '../system/nodeShim'

const platformNames = new Map(
  Object.entries({ win32: 'WINDOWS', darwin: 'OSX', android: 'ANDROID', ios: 'IOS', linux: 'LINUX' }),
)

/**
 * The case of the input doesn't matter, so `Win32` gives `WINDOWS`; a name that isn't in the map
 * comes back unchanged.
 */
export const getNormalizedPlatform = (platform: string) =>
  platformNames.get(platform.toLowerCase()) ?? platform

export function getProductInfo() {
  const { platform, release } = getNodeShimForCurrentThread().os.info()
  return {
    product: 'VERBOLO',
    productVersion: app_info_default.version,
    productLocale: Intl.DateTimeFormat().resolvedOptions().locale,
    platform: getNormalizedPlatform(platform),
    platformVersion: release,
  }
}

/** Some services want it beside the token. */
export function getProductInfoHeader(): Headers {
  const pieces = Object.entries(getProductInfo()).map(([key, value]) => `${key}=${value ?? ''}`)
  return new Headers({ NvxProductInfo: pieces.join(',') })
}
