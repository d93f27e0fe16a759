import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { readJson } from '../../src/renderer/editor/kelvista/testing/TestKelvista'
import { chooseFromMenu } from '../application/chooseFromMenu'
import type { Desktop, StartOptions } from '../application/Desktop'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from '../editor/EditorWindow'
import { saveProject, spoken } from '../editor/saveProject'
import { answerWith } from '../shell/userActions'
import { installKelvista } from './installKelvista'

async function open(desktop: Desktop, file: string, variables?: StartOptions['variables']) {
  const window = new EditorWindow(await desktop.start({ args: [file], variables }))
  await window.waitForDocument()
  return window
}

async function askForExport(window: EditorWindow) {
  await window.page.getByRole('button', { name: 'Export', exact: true }).click()
  await window.button('Export to Kelvista').click()
}

/** Ends when the window, which makes way for the video editor, is back. */
async function exportToTimeline(window: EditorWindow) {
  const { desktop } = window.application
  await askForExport(window)
  const options = window.page.getByRole('dialog')
  await options.getByRole('button', { name: 'Export to Timeline' }).click()
  const id = await desktop.xdotool('getactivewindow')
  await options.getByRole('button', { name: 'Export', exact: true }).click()
  const readActive = () => desktop.xdotool('getactivewindow').catch(() => '')
  await expect.poll(readActive).not.toBe(id)
  await desktop.xdotool('windowactivate', '--sync', id)
  await window.waitForDocument()
}

test('a linked project loses nothing by a kill in its sync, and the next save mends the files', async () => {
  const desktop = await openDesktop()
  const kelvista = installKelvista(desktop, 2025, 2, 0)
  const file = await saveProject(desktop.home, spoken('one two three four', 0.5))
  let window = await open(desktop, file)
  await exportToTimeline(window)
  const { protocol, order } = await kelvista.whenOpened()
  expect([protocol, order.editBehavior]).toEqual(['v3', 'addToTimeline'])

  // Writing into a pipe that nobody reads holds the sync between the new sound and its edit list.
  const [payload, editList] = ['payload.json', 'editList.json'].map(name =>
    join(dirname(order.verboloProjectPath), name),
  )
  rmSync(payload)
  execFileSync('mkfifo', [payload])
  rmSync(order.verboloProjectPath)
  await window.select('two')
  await window.press('Delete')
  await expect.poll(window.readText).toBe('one three four')
  await window.page.getByRole('button', { name: 'Sync', exact: true }).click()
  await expect.poll(() => existsSync(order.verboloProjectPath)).toBe(true)
  window.application.process.kill('SIGKILL')
  await window.application.ended
  // The worst that it could have left of what is written in place.
  rmSync(payload)
  writeFileSync(payload, '{"vers')
  truncateSync(editList, 20)

  window = await open(desktop, file)
  expect(await window.readText()).toBe('one three four')
  await window.button('Sync Settings').click()
  await window.button('Edit Media Only').click()
  await window.page.getByLabel('Edit Settings').click()
  await window.page.getByText('Advanced Editing').click()
  // The options begin with choices of their own, which a cancel must not leave to the next sync.
  await chooseFromMenu(window.page, 'File', 'Export', 'Export to Kelvista…')
  await window.page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  await window.waitForDocument()
  await window.page.getByRole('button', { name: 'Sync', exact: true }).click()
  await expect.poll(() => readFileSync(editList, 'utf8')).toMatch(/}$/)
  expect(kelvista.compareCuts(order.verboloEditedWavPath, order.linkingSessionID)).toBeLessThan(0.05)
  expect(readJson(payload)).toMatchObject({
    editBehavior: 'editMediaOnly',
    syncEditPointBehavior: 'syncSeparatesMedia',
  })

  await window.waitForDocument()
  await window.button('Sync Settings').click()
  await window.button('Unlink From Kelvista').click()
  await window.page.getByRole('button', { name: 'Export', exact: true }).waitFor()
  expect(readJson(kelvista.globalSessionMap)).toEqual({})
})

test('without a video editor that will do, the window says so; one with local sessions moves the project and ends it', async () => {
  const desktop = await openDesktop()
  const file = await saveProject(desktop.home, spoken('one two'))
  const window = await open(desktop, file, { 'verbolo-production-localSessionMap': 'true' })
  await askForExport(window)
  await window.page.frameLocator('iframe').getByRole('heading').click()
  await window.page.mouse.click(20, 300)
  // The keyboard comes back from the page a moment after the press.
  await window.page.locator('[role=dialog]:focus').waitFor()
  await window.press('Escape')
  await window.page.locator('iframe').waitFor({ state: 'detached' })
  await askForExport(window)
  await answerWith(window.page.frameLocator('iframe'), 'Close')
  await window.page.locator('iframe').waitFor({ state: 'detached' })
  installKelvista(desktop, 22, 1, 0)
  await askForExport(window)
  await window.page.getByText('Kelvista 22.1.0 is currently installed.').waitFor()
  await window.press('Escape')

  const kelvista = installKelvista(desktop, 26, 3, 0)
  await exportToTimeline(window)
  const { sessionID, verboloProjectPath } = (await kelvista.whenOpened()).order
  const sessionMap = kelvista.copyProject(sessionID, verboloProjectPath, 'Film')
  kelvista.reportMove(verboloProjectPath, sessionMap)
  await expect.poll(() => readFileSync(kelvista.registry, 'utf8')).toBe('{"moves":[]}')
  expect(kelvista.readSession(sessionID, sessionMap).payload.mediaPath).toBe('Talk - Verbolo.wav')
  kelvista.reportMove(sessionMap, '')
  expect(await window.application.ended).toBe(0)
})
