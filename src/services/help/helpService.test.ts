import { readFileSync } from 'node:fs'
import { afterAll, expect, test } from 'vitest'
import { helpTargets, pageNames } from '../../protocols/helpPages'
import { startTestServices } from '../testing/startTestServices'
import { releaseNotes } from './releaseNotes'

const services = await startTestServices()
afterAll(services.close)

const read = async (address: string) => (await fetch(services.origin + address)).text()

test.each([...helpTargets, ...pageNames])(
  'the link to %s leads to a page, and so do those on it',
  async name => {
    const page = await read(`/redirect.asp?target=${name}&lang=en`)
    const addresses = [...page.matchAll(/href="([^"#]+)"/g)].map(match => match[1])
    for (const text of [page, ...(await Promise.all(addresses.map(read)))]) {
      expect(text).toMatch(/<h1>.+<\/h1>/)
      expect(text).not.toContain('This page isn’t available')
    }
  },
)

test('the newest release notes are those of this version', () => {
  const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
  expect(version).toMatch(new RegExp(`^${releaseNotes[0].version}\\.`))
})
