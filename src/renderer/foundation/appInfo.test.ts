import { expect, test } from 'vitest'
import packageFile from '../../../package.json' with { type: 'json' }
import { app_info_default, createAppInfo } from './appInfo'
import { installNodeTestShim } from './testing/nodeTestShim'

test('the version is that of the package', () => {
  expect(app_info_default.version).toBe(packageFile.version)
  const { parseVersionAndBuild } = app_info_default
  expect(parseVersionAndBuild('2027.0.2')).toEqual({ baseVersion: '2027.0.2', buildId: '' })
  expect(parseVersionAndBuild('2027.0.2+517+x')).toEqual({ baseVersion: '2027.0.2', buildId: '517+x' })
})

test.each([
  ['production', 'latest', 'delayed'],
  ['beta', 'beta', 'beta-delayed'],
])('a %s build updates from "%s", and on the delayed ring from "%s"', (channel, standard, delayed) => {
  const { getUpdateChannelForRing } = createAppInfo('1.0.0', channel)
  expect([getUpdateChannelForRing('standard'), getUpdateChannelForRing('delayed')]).toEqual([
    standard,
    delayed,
  ])
})

test.each([
  ['dev', 'dev'],
  ['', 'production'],
  [undefined, 'production'],
])('the variable "%s" gives the feature switches of "%s"', (variable, expected) => {
  const testShim = installNodeTestShim({ environment: { VERBOLO_FEATURE_CHANNEL: variable } })
  expect(app_info_default.getFeatureSwitchChannel()).toBe(expected)
  testShim.dispose()
})
