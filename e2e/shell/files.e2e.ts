import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openTestShell } from './openTestShell'

let app: Awaited<ReturnType<typeof openTestShell>>
let page: Page
let folder: string
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'shell-files-'))
  // A small system lacks the locale that its user has chosen, but the files have umlauts all the same.
  vi.stubEnv('LC_ALL', 'xx_XX.UTF-8')
  app = await openTestShell({ debuggingPort: 0 })
  await app.openWindow({ width: 900, height: 600 })
  page = (await app.connectDriver()).page
})
afterAll(async () => {
  await app.close()
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

test('a page learns where chosen and dropped files lie, before it hears of them', async () => {
  const files = ['Talk ä.wav', 'b.wav'].map(name => join(folder, name))
  for (const file of files) writeFileSync(file, 'sound')
  await page.evaluate(() => {
    const report = (list: FileList) => {
      document.title = JSON.stringify(Array.from(list, file => window.shell.getPathForFile(file)))
    }
    const input = Object.assign(document.createElement('input'), {
      type: 'file',
      id: 'files',
      multiple: true,
    })
    input.onchange = () => report(input.files!)
    document.body.append(input)
    document.body.ondragover = event => event.preventDefault()
    document.body.ondrop = event => {
      event.preventDefault()
      report(event.dataTransfer!.files)
    }
    document.body.style.height = '90vh'
  })
  // The test driver's own way hands over copies, which lie nowhere.
  const session = await page.context().newCDPSession(page)
  const { result } = await session.send('Runtime.evaluate', {
    expression: 'document.querySelector("#files")',
  })
  await session.send('DOM.setFileInputFiles', { files, objectId: result.objectId })
  await expect.poll(() => page.title()).toBe(JSON.stringify(files))

  const data = { items: [], files: [files[1]!], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data })
  }
  await expect.poll(() => page.title()).toBe(JSON.stringify([files[1]]))
  expect(await page.evaluate(() => window.shell.getPathForFile(new File(['x'], 'made.txt')))).toBe('')
})
