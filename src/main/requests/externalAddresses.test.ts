import { expect, onTestFinished, test, vi } from 'vitest'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { installNodeTestShim } from '../../renderer/foundation/testing/nodeTestShim'

const opened: string[] = []
const copied: string[] = []
vi.mock('../preamble', () => ({
  shell: {
    system: { openExternal: vi.fn(async (address: string) => void opened.push(address)) },
    clipboard: { writeText: async (text: string) => void copied.push(text) },
  },
}))
const { shell } = await import('../preamble')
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

test.each([
  ['https://norvane.example/help', false, 'copied'],
  ['https://norvane.example/help', true, 'No browser'],
  ['mailto:help@norvane.example', false, 'No browser'],
])(
  'where nothing opens %s, without a window: %s, the outcome is "%s"',
  async (address, isHeadless, outcome) => {
    vi.spyOn(console, 'error').mockReturnValue()
    const shim = installNodeTestShim()
    onTestFinished(() => shim.dispose())
    shim.dialogs.answerNext('Copy Address')
    Settings.headlessMode = isHeadless
    vi.mocked(shell.system.openExternal).mockRejectedValueOnce(new Error('No browser'))
    const opening = openExternal(address).then(
      () => 'copied',
      error => error.message,
    )
    expect([await opening, copied.splice(0)]).toEqual([outcome, outcome === 'copied' ? [address] : []])
  },
)
