import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openDesktop } from '../application/startApplication'
import { answerWith } from './userActions'

test('a page that hangs is ended when the user says so, and the application quits without clearing anything away', async () => {
  const desktop = await openDesktop()
  const recordings = join(desktop.home, 'Documents', 'Verbolo', 'Temporary Recordings')
  const settings = { cleanupOldTemporaryRecordings: 'immediately' }
  writeFileSync(join(desktop.dataFolder, 'norvane-verbolo-config-production.json'), JSON.stringify(settings))
  mkdirSync(recordings, { recursive: true })
  const recording = join(recordings, 'Take.wav')
  writeFileSync(recording, '')
  const { page, ended, readOutput } = await desktop.start()

  const opening = page.context().waitForEvent('page')
  page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {})
  await answerWith(await opening, 'End Now')
  expect(await ended).toBe(0)
  expect(readOutput()).not.toContain('Uncaught')
  expect(existsSync(recording)).toBe(true)
})
