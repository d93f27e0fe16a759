import { addressSettings, environmentNames, recordOf, servicePaths } from '../deployment'

/** What a deployment file holds. Its hosts differ by environment and answer nothing. */
export const exampleDeployment = {
  perEnvironmentConfigs: {
    ...recordOf(addressSettings, key =>
      recordOf(environmentNames, name => `https://${key.toLowerCase()}.${name}.example${servicePaths[key]}`),
    ),
    oAuthClientId: 'OAuthClientIdOfVerbolo0000000000',
  },
  localOverrideConfigs: {
    avatarServiceBaseUrl: 'https://avatar.localhost:44369',
    captionServiceBaseUrl: 'https://caption.localhost:44362',
  },
  deepgramUrl: 'https://recognition.example',
  auth0Audience: 'https://api.example/',
  claimNamespace: 'https://login.example',
}
