import { expect, test, vi } from 'vitest'
import { TestMessenger } from '../../foundation/testing/TestMessenger'
import type { PageFacts } from './bridgeProtocol'
import { createSystemShim } from './createSystemShim'

test('a clipboard that takes nothing leaves the application running', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const facts = { operatingSystem: { platform: 'linux' }, workingFolder: '/' } as PageFacts
  const page = { messenger: new TestMessenger({}), getPathForFile: () => '', crash() {}, closeMenu() {} }
  createSystemShim(page, facts).clipboard.writeText('one two')
  await vi.waitFor(() => expect(log).toHaveBeenCalled())
})
