import { expect, test } from 'vitest'
import { environmentNames, getConnectionSources, perEnvironmentConfigs } from './deployment'

const allows = (source: string, address: URL) => {
  const [scheme, host = ''] = source.split('://')
  const domain = host.replace('*', '')
  return (
    `${scheme}:` === address.protocol &&
    (domain === host ? address.host === host : address.host.endsWith(domain))
  )
}

test('the page may connect to the services of every environment', () => {
  const sources = getConnectionSources(false)
  const addresses = Object.values(perEnvironmentConfigs)
    .flatMap(config => environmentNames.map(name => config[name]))
    .filter(value => value.includes('://'))
  expect(addresses).toHaveLength(14 * 3)
  const refused = addresses.filter(address => !sources.some(source => allows(source, new URL(address))))
  expect(refused).toEqual([])
  expect(sources.some(source => source.includes('localhost'))).toBe(false)
})
