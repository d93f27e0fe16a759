import { expect, test } from 'vitest'
import { createBuiltInDeployment, getConnectionSources } from './deployment'
import { parseDeployment } from './deploymentFile'
import { exampleDeployment } from './testing/exampleDeployment'

const parse = (change: object) => parseDeployment(JSON.stringify({ ...exampleDeployment, ...change }))
const withSetting = (setting: object) => ({
  perEnvironmentConfigs: { ...exampleDeployment.perEnvironmentConfigs, ...setting },
})

test('with the built-in deployment the page may connect to its services and nothing else', () => {
  const deployment = createBuiltInDeployment('http://127.0.0.1:4000')
  expect(getConnectionSources(deployment, true)).toEqual(['http://127.0.0.1:4000', 'ws://127.0.0.1:4000'])
})

test('with a file, to the services of every environment, and in a development build to local ones', () => {
  const deployment = parse({
    analyticsEventUrl: 'https://events.example/v1',
    furtherOrigins: ['https://files.example'],
  })
  const sources = getConnectionSources(deployment, false)
  expect(sources).toEqual(
    expect.arrayContaining([
      'https://stsbaseurl.dev.example',
      'wss://captionservicerealtimehuburl.live.example',
      'wss://recognition.example',
      'https://events.example',
      'https://files.example',
    ]),
  )
  expect(sources.join()).not.toContain('localhost')
  expect(getConnectionSources(deployment, true)).toContain('wss://caption.localhost:44362')
  expect(deployment.auth0Claims.norvaneId).toBe('https://login.example/claim/norvane_id')
})

test.each([
  [withSetting({ stsBaseUrl: undefined }), 'stsBaseUrl must be a text'],
  [withSetting({ cdnUrl: { live: 'https://cdn.example' } }), 'cdnUrl.dev must be a text'],
  [withSetting({ stsBaseUrl: 'http://login.example' }), 'stsBaseUrl must be an https address'],
  [{ crashReportUrl: 'nowhere' }, 'crashReportUrl must be an https address'],
])('a file that is of no use names its fault: %#', (change, message) => {
  expect(() => parse(change)).toThrow(message)
})
