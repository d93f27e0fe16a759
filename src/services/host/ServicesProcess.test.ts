import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { ServicesProcess } from './ServicesProcess'
import { createSetup } from './ServicesSetup'

test('one that has died takes nothing, also while its line still counts as whole', async () => {
  const workFolder = mkdtempSync(join(tmpdir(), 'verbolo-services-'))
  onTestFinished(() => rmSync(workFolder, { recursive: true }))
  const pageOrigin = 'http://page.localhost'
  const services = new ServicesProcess(
    createSetup(1, { pageOrigin, workFolder, loginName: 'ada', shortcuts: [] }),
  )
  // Which of the two is noticed first is chance otherwise.
  Object.defineProperty(services.child, 'connected', { get: () => true, set: () => {} })

  services.child.kill('SIGKILL')
  await once(services.child, 'exit')
  const connection = new Socket()
  services.hand(connection)
  expect(connection.destroyed).toBe(true)
  expect(services.isAlive).toBe(false)
  await services.end()
})
