import { expect, test, vi } from 'vitest'

const opened: string[] = []
vi.mock('../preamble', () => ({
  shell: { system: { openExternal: async (address: string) => void opened.push(address) } },
}))
const { openExternal, openWebAddress } = await import('./externalAddresses')

test.each([
  ['https://norvane.example/a b?c=d&e', true, true],
  ['mailto:help@norvane.example', true, true],
  ['rorurarezividud://open', true, false],
  ['zeredazadoziro://authcallback', true, false],
  ['file:///etc/passwd', false, false],
  ['javascript:alert(1)', false, false],
  ['not an address', false, false],
])('%s opens for the application: %s, for a page from outside: %s', async (address, ownMay, outsideMay) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const isOpened = () => opened.splice(0).length > 0
  await openExternal(address).catch(() => {})
  expect(isOpened()).toBe(ownMay)
  openWebAddress(address)
  await Promise.resolve()
  expect(isOpened()).toBe(outsideMay)
})
