import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { startOAuthServer } from '../../src/renderer/foundation/cloud/testing/startOAuthServer'
import { catchOpenings } from './catchOpenings'
import type { Desktop, Run } from './Desktop'
import { answerDialog } from './dialogs'
import { openDesktop } from './startApplication'

/** Stands for the user's browser: it notes the addresses that it is given. */
function installBrowser(desktop: Desktop) {
  const { variables, readOpened } = catchOpenings(desktop)
  let seen = 0
  return {
    variables: { ...variables, VERBOLO_E2E_TESTS: undefined },
    async nextAddress() {
      await expect.poll(() => readOpened().length).toBeGreaterThan(seen)
      return readOpened()[seen++]!
    },
  }
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function signOut(page: Page, email: string) {
  await button(page, 'Account').click()
  await page.getByText(email).waitFor()
  await button(page, 'Sign Out').click()
  await button(page, 'Sign In').waitFor()
}

/** All that the application has printed, logged and stored. */
function readTraces({ dataFolder }: Desktop, runs: Run[]): string {
  const files = readdirSync(dataFolder, { recursive: true, encoding: 'utf8' }).filter(
    name => !name.startsWith('Browser') && /\.(log|json)$/.test(name),
  )
  return [
    ...runs.map(run => run.readOutput()),
    ...files.map(name => readFileSync(join(dataFolder, name))),
  ].join()
}

const findServices = (run: Run) =>
  Number([...run.readOutput().matchAll(/services run in process (\d+)/g)].at(-1)![1])

function isRunning(processId: number): boolean {
  try {
    return !/\) Z /.test(readFileSync(`/proc/${processId}/stat`, 'utf8'))
  } catch {
    return false
  }
}

const onLinux = test.skipIf(process.platform !== 'linux')

onLinux(
  'the person at the computer is signed in, can sign out and in again, and the services end with the application',
  async () => {
    const desktop = await openDesktop()
    const browser = installBrowser(desktop)
    const application = await desktop.start({ variables: browser.variables })
    const { page } = application
    await signOut(page, `${userInfo().username}@localhost`)
    expect(await (await fetch(await browser.nextAddress())).text()).toContain('You are signed out')

    process.kill(findServices(application), 'SIGKILL')
    await application.waitForOutput('The services have ended unexpectedly')
    await page.keyboard.press('Escape')
    await button(page, 'Sign In').press('Enter')
    const landing = await (await fetch(await browser.nextAddress())).text()
    const [, callback, code] = landing.match(/href="(.+code=(.+?))"/)!
    const second = desktop.run({ args: [callback!] })
    await button(page, 'Account').waitFor()
    await second.ended
    expect(readTraces(desktop, [application, second])).not.toMatch(new RegExp(`${code}|eyJ`))

    const services = findServices(application)
    expect(isRunning(services)).toBe(true)
    application.process.kill('SIGKILL')
    await expect.poll(() => isRunning(services)).toBe(false)
  },
)

onLinux('where no browser opens, the address can be copied, and the sign-in goes on', async () => {
  const desktop = await openDesktop()
  const { variables } = installBrowser(desktop)
  writeFileSync(join(desktop.home, 'bin', 'xdg-open'), '#!/bin/sh\nexit 3\n')
  const { page } = await desktop.start({ variables })
  await signOut(page, `${userInfo().username}@localhost`)
  await answerDialog(page, 'Close')

  await button(page, 'Sign In').click()
  await answerDialog(page, 'Copy Address')
  await button(page, 'Cancel').click()
  await button(page, 'Sign In').click()
  await answerDialog(page, 'Copy Address')
  const address = await page.evaluate(() => window.verboloNodeShim.clipboard.readText())
  const [callback] = (await (await fetch(address)).text()).match(/zeredazadoziro:[^"]+code=[^"]+/)!
  await desktop.run({ args: [callback] }).ended
  await button(page, 'Account').waitFor()
})

onLinux('with a deployment file, the user signs in through the browser, also after a cancel', async () => {
  const server = await startOAuthServer()
  onTestFinished(server.stop)
  const desktop = await openDesktop()
  const browser = installBrowser(desktop)
  const file = join(desktop.home, 'deployment.json')
  writeFileSync(file, server.deployment)
  const application = await desktop.start({ variables: { ...browser.variables, VERBOLO_DEPLOYMENT: file } })
  const { page } = application

  await button(page, 'Create a new account').click()
  expect(await browser.nextAddress()).toContain('screen_hint=signup')
  await button(page, 'Cancel').press('Enter')
  await button(page, 'Sign In').click()
  const address = await browser.nextAddress()
  expect(address).not.toContain('screen_hint=signup')
  const second = desktop.run({ args: [await server.authorize(address)] })
  await signOut(page, 'zoë@example.com')
  expect(await browser.nextAddress()).toContain(`${server.origin}/v2/logout`)

  await second.ended
  expect(server.grants).toEqual(['authorization_code'])
  const traces = readTraces(desktop, [application, second])
  expect(server.secrets.filter(secret => traces.includes(secret))).toEqual([])
  expect(traces).not.toContain('The services run')
})

test('a deployment file that is of no use ends the start, and says why', async () => {
  const desktop = await openDesktop()
  const file = join(desktop.home, 'deployment.json')
  writeFileSync(file, '{}')
  const run = desktop.run({ variables: { VERBOLO_DEPLOYMENT: file } })
  expect(await run.ended).toBe(1)
  expect(run.readOutput()).toContain('perEnvironmentConfigs must be an object')
})
