import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { parseDeployment } from '../cloud/deploymentFile'
import { exampleDeployment } from '../cloud/testing/exampleDeployment'
import { installNodeTestShim } from '../testing/nodeTestShim'

const deployment = parseDeployment(JSON.stringify(exampleDeployment))
const { perEnvironmentConfigs } = deployment

let shim: ReturnType<typeof installNodeTestShim>

async function startMainProcess(options: Parameters<typeof installNodeTestShim>[0] = {}) {
  vi.resetModules()
  shim = installNodeTestShim({ process: 'main', ...options })
  const [{ Settings }, environments] = await Promise.all([
    import('./Settings'),
    import('./cloudEnvironments'),
  ])
  environments.applyDeployment(deployment)
  return { Settings, ...environments }
}

beforeEach(() => void vi.spyOn(console, 'info').mockImplementation(() => {}))
afterEach(() => {
  shim.dispose()
  vi.restoreAllMocks()
})

test.each([
  ['live', { isPackaged: true }],
  ['dev', { isPackaged: false }],
  ['stage', { environment: { VERBOLO_ENVIRONMENT: 'stage' } }],
] as const)('the first start is in the environment %s, and all addresses with it', async (name, options) => {
  const { Settings } = await startMainProcess(options)
  expect(Settings.environment).toBe(name)
  for (const [key, addresses] of Object.entries(perEnvironmentConfigs)) {
    expect(Reflect.get(Settings, key)).toBe(addresses[name])
  }
})

test('the page brings the addresses in line with the environment that the main process restored', async () => {
  const main = await startMainProcess()
  const received = { ...main.Settings, environment: 'stage' }
  shim.dispose()

  vi.resetModules()
  shim = installNodeTestShim()
  shim.messenger.answer('get-global-proxy-settings', () => received)
  shim.messenger.answer('get-global-proxy-channel-features', () => ({}))
  const { Settings } = await import('./Settings')
  expect(Settings.stsBaseUrl).toBe(perEnvironmentConfigs.stsBaseUrl.stage)
  const changed = shim.messenger.sent.map(([, key]) => key)
  expect(changed).toContain('stsBaseUrl')
  expect(changed).not.toContain('environment')
})

test("a development build can use services on the developer's own machine", async () => {
  const { Settings, toggleLocalEnvironmentOverride } = await startMainProcess({ isPackaged: false })
  const { captionServiceBaseUrl, captionServiceRealtimeHubUrl } = Settings
  toggleLocalEnvironmentOverride('captionServiceBaseUrl')
  expect(Settings.captionServiceBaseUrl).toContain('localhost')
  expect(Settings.captionServiceRealtimeHubUrl).toBe(
    `${Settings.captionServiceBaseUrl}/api/v2/realtime/transcribe`,
  )
  toggleLocalEnvironmentOverride('captionServiceBaseUrl')
  expect(Settings).toMatchObject({ captionServiceBaseUrl, captionServiceRealtimeHubUrl })
})

test('no other build uses them, whatever is stored', async () => {
  const { Settings, toggleLocalEnvironmentOverride, updateEnvironment } = await startMainProcess()
  toggleLocalEnvironmentOverride('avatarServiceBaseUrl')
  updateEnvironment('dev')
  expect(Settings.avatarServiceBaseUrl).toBe(perEnvironmentConfigs.avatarServiceBaseUrl.dev)
})

test('sign-in addresses follow the environment and escape their query', async () => {
  const { Settings, updateEnvironment, getAuthenticationURL, getLogoutUrl, getRedirectUri } =
    await startMainProcess()
  updateEnvironment('stage')
  const { stsBaseUrl, authLandingBaseUrl, oAuthClientId } = Settings
  expect(getRedirectUri()).toBe(
    `${authLandingBaseUrl}/login-complete?launchUrl=zeredazadoziro://authcallback`,
  )
  const signIn = getAuthenticationURL(false, 'a/b')
  expect(signIn).toMatch(
    `${stsBaseUrl}/authorize?response_type=code&client_id=${oAuthClientId}&code_challenge=a%2Fb&code_challenge_method=S256&redirect_uri=https%3A%2F%2F`,
  )
  expect(signIn).toMatch(
    /&scope=nvx\.emailmarketing\.write\+.*\+offline_access&audience=.*&screen_hint=login$/,
  )
  expect(getLogoutUrl()).toBe(
    `${stsBaseUrl}/v2/logout?client_id=${oAuthClientId}&returnTo=zeredazadoziro%3A%2F%2Flogoutcallback`,
  )
})
