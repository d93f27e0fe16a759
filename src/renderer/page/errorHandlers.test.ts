import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { countBackups, openSavedEditor } from '../editor/files/testing/openSavedEditor'
import { registerPageErrorHandlers } from './errorHandlers'

test('an error that nobody expected ends the application, but not before the latest edits are backed up', async () => {
  const page = await openSavedEditor()
  const events = new EventTarget()
  vi.stubGlobal('addEventListener', events.addEventListener.bind(events))
  registerPageErrorHandlers()
  page.delete('two')
  const lateSizes = 'ResizeObserver loop completed with undelivered notifications.'
  events.dispatchEvent(Object.assign(new Event('error'), { message: lateSizes }))
  expect(page.dialogs.shown).toEqual([])

  page.answer('OK')
  events.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: new Error('Oops') }))

  const hasEnded = () => page.messenger.sent.some(([name]) => name === 'exit')
  await expect.poll(hasEnded).toBe(true)
  const backup = expect.stringContaining(join(page.folder, 'Backup'))
  expect(page.dialogs.shown).toMatchObject([
    { message: 'An unexpected error occurred. The application will shut down', detail: backup },
  ])
  expect(await countBackups(page.folder)).toBe(1)
})
