import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { app_info_default } from '../../src/renderer/foundation/appInfo'
import { saveProject } from '../editor/saveProject'
import { chooseFromMenu } from './chooseFromMenu'
import { answerDialog } from './dialogs'
import { openDesktop } from './startApplication'

const findModal = (page: Page, name: string) => page.getByRole('dialog', { name })
const waitForEmbedded = (page: Page, text: string) =>
  page.frameLocator('iframe[title$="in Verbolo"]').getByText(text).waitFor()

test('a new user is shown the first steps until they have closed them, and what is new after an update', async () => {
  const desktop = await openDesktop()
  async function start(...args: string[]) {
    const variables = { VERBOLO_E2E_TESTS: undefined, VERBOLO_DEBUGGING_PORT: '0' }
    const run = desktop.run({ args, isNewUser: true, variables })
    // A driver that connects while a frame is on its way leaves that frame empty.
    await run.waitForOutput('An embedded page has loaded')
    await run.waitForOutput('The main window is ready')
    return { ...run, page: await desktop.findPage('/index.html') }
  }
  const first = await start()
  await waitForEmbedded(first.page, 'Double-click a word to correct it')
  const film = await first.page.frameLocator('iframe').locator('video').boundingBox()
  expect(film).toEqual(await first.page.locator('iframe').boundingBox())
  await expect.poll(() => desktop.readSettings().previousLaunchTimestamp).toBeDefined()
  first.process.kill()
  await first.ended

  const second = await start(await saveProject(desktop.home, 'behind 1'))
  await waitForEmbedded(second.page, 'Double-click a word to correct it')
  await second.page.getByText('behind').first().waitFor()
  // It lies over the first steps for a second at least, and takes the keys.
  await findModal(second.page, 'Opening Talk...').waitFor({ state: 'detached' })
  await second.page.keyboard.press('Tab')
  await second.page.frameLocator('iframe').locator('video:focus').waitFor()
  await second.page.keyboard.press('Shift+Tab')
  await second.page.locator('button:focus').waitFor()
  await second.page.keyboard.press('Tab')
  await second.page.frameLocator('iframe').locator('video:focus').waitFor()
  // The page that hears the key goes with its dialog, and may leave the driver without an answer.
  void second.page.keyboard.press('Escape').catch(() => {})
  await second.page.locator('iframe').waitFor({ state: 'detached' })
  await expect.poll(() => desktop.readSettings().lastVersionSeen).toBe(app_info_default.version)
  second.process.kill()
  await second.ended

  desktop.storeSettings({ lastVersionSeen: '2026.3.0' })
  const { page } = await start()
  await waitForEmbedded(page, 'Natural voices speak your scripts')
  await findModal(page, "What's New in Verbolo").getByRole('button', { name: 'Continue' }).click()
  await expect.poll(() => desktop.readSettings().lastVersionSeen).toBe(app_info_default.version)
})

test('the about dialog keeps its choices, and saves feature switches among the user’s own variables', async () => {
  const desktop = await openDesktop()
  const file = join(desktop.home, '.config', 'verbolo', '.env')
  const own = '# Mine\r\nVERBOLO_SPEECH_MODEL=none\nverbolo-beta-voiceCloning=true\n'
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, `verbolo-production-enableFeatureSwitchModal=true\r\n${own}`)
  const { page } = await desktop.start()
  const click = (name: string) => page.getByRole('button', { name }).click()

  await chooseFromMenu(page, 'Help', 'About Verbolo')
  await page.getByText('Report Crashes and Analytics').click()
  await click('Version:')
  await page.getByRole('option', { name: 'Delayed Ring' }).click()
  await expect
    .poll(() => desktop.readSettings())
    .toMatchObject({ shareAnalytics: false, releaseRing: 'delayed' })

  const switches = findModal(page, 'Feature Switches')
  await click('Open feature switches settings')
  await switches.getByText('voiceCloning').click()
  await click('Save for future sessions')
  await switches.waitFor({ state: 'detached' })
  const saved = readFileSync(file, 'utf8')
  expect(saved.startsWith(own)).toBe(true)
  expect(
    saved.match(/^verbolo-production-(voiceCloning|enableFeatureSwitchModal|teleprompter)=.*/gm),
  ).toEqual([
    'verbolo-production-enableFeatureSwitchModal=true',
    'verbolo-production-teleprompter=false',
    'verbolo-production-voiceCloning=true',
  ])

  await click('Open feature switches settings')
  await switches.getByText('teleprompter').click()
  await click('Reset features to defaults')
  await expect.poll(() => readFileSync(file, 'utf8')).toBe(own)
  await switches.getByRole('checkbox', { name: 'voiceCloning', checked: false }).waitFor()

  rmSync(file)
  mkdirSync(file)
  await click('Save for future sessions')
  await answerDialog(page, 'OK')
  await switches.getByRole('button', { name: 'Close' }).click()
  await findModal(page, 'About Verbolo').getByText(`Version: ${app_info_default.version}`).waitFor()
})
