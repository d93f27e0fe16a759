import { getEnvVar } from './system/nodeShim'

/** The facts of a build. It may append "+" and its own id to the version. */
export const createAppInfo = (version: string, channel: string) => ({
  version,
  channel,
  /** Also the name of the application's folders and the title of its dialogs. */
  name: 'Verbolo',

  getFeatureSwitchChannel: () => getEnvVar('VERBOLO_FEATURE_CHANNEL') || channel,

  getUpdateChannelForRing(ring: string) {
    const base = channel === 'production' ? 'latest' : channel
    if (ring === 'standard') return base
    return base === 'latest' ? 'delayed' : `${base}-delayed`
  },

  supportsDelayedRing: () => channel === 'production' || channel === 'alpha',

  parseVersionAndBuild(versionText: string) {
    const [baseVersion = '', ...buildId] = versionText.split('+')
    return { baseVersion, buildId: buildId.join('+') }
  },
})

export const app_info_default = createAppInfo('2027.0.2', 'production')
