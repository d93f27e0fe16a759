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

test('the film of the first steps can be wound, and has captions', async () => {
  const page = await read('/redirect.asp?target=onboardingVideoIframeSrc&lang=en')
  const [film, captions] = [...page.matchAll(/src="([^"]+)"/g)].map(match => services.origin + match[1])
  const part = await fetch(film, { headers: { range: 'bytes=1000-1999' } })
  expect([part.status, part.headers.get('content-type')]).toEqual([206, 'video/webm'])
  expect((await part.bytes()).length).toBe(1000)
  expect(await (await fetch(captions)).text()).toMatch(/^WEBVTT\n\n00:00/)
})

test('the newest release notes are those of this version', () => {
  const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
  expect(version).toMatch(new RegExp(`^${releaseNotes[0].version}\\.`))
})
