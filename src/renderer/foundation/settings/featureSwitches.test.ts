import { afterEach, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../testing/nodeTestShim'

let shim: ReturnType<typeof installNodeTestShim>

async function startMainProcess(channel?: string) {
  vi.resetModules()
  shim = installNodeTestShim({ process: 'main', environment: { VERBOLO_FEATURE_CHANNEL: channel } })
  const { channelFeatures } = await import('./featureSwitches')
  return Object.keys(channelFeatures).filter(name => Reflect.get(channelFeatures, name))
}

afterEach(() => {
  shim.dispose()
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

const inProduction = [
  'releaseRingSelection',
  'enableCaptionServiceBatchTranscription',
  'enableCaptionServiceNonEnglishAlignment',
  'useTfaInsteadOfMfaInCaptionService',
  'customPronunciations',
  'enableElevenlabsV4Turbo',
  'aiLabeling',
]
const inAlpha = ['changeOutputDevices', 'enableFeatureSwitchModal', 'useFenraEffects']

test.each([
  ['production', inProduction],
  [undefined, inProduction],
  ['beta', ['verboloCli', ...inProduction]],
  ['alpha', ['verboloCli', ...inAlpha, ...inProduction]],
  ['internal', ['verboloCli', ...inAlpha, ...inProduction]],
  ['constructor', []],
])('channel %s turns on its features', async (channel, features) => {
  expect((await startMainProcess(channel)).sort()).toEqual([...features].sort())
})

test('the channel "none" turns on all of them', async () => {
  expect(await startMainProcess('none')).toHaveLength(25)
})

test("a variable overrides a switch of its own channel: any text but 'true' turns it off", async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.stubEnv('verbolo-production-voiceCloning', 'TRUE')
  vi.stubEnv('verbolo-production-aiLabeling', 'yes')
  vi.stubEnv('verbolo-beta-teleprompter', 'true')
  const features = await startMainProcess()
  expect(features).toContain('voiceCloning')
  expect(features).not.toContain('aiLabeling')
  expect(features).not.toContain('teleprompter')
})
