import { buildRequestUrl, createUrlSearchParams } from '../foundation/cloud/requestUrl'
import { Settings } from '../foundation/settings/Settings'

/** An address at the generative-audio service. */
export const getServiceUrl = (path: string, query: Record<string, unknown> = {}) =>
  buildRequestUrl(path, Settings.generativeAudioServiceBaseUrl, createUrlSearchParams(query))
