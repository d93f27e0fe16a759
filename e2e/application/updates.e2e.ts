import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, join, resolve } from 'node:path'
import { json } from 'node:stream/consumers'
import { expect, onTestFinished, test } from 'vitest'
import { createKeys, startUpdateFeed } from '../../src/main/updates/testing/startUpdateFeed'
import { startOAuthServer } from '../../src/renderer/foundation/cloud/testing/startOAuthServer'
import type { Desktop } from './Desktop'
import { answerDialog } from './dialogs'
import { openDesktop } from './startApplication'

/** A deployment file with these members, and the variables of a start that uses it. */
async function deploy(desktop: Desktop, members: object) {
  const server = await startOAuthServer()
  onTestFinished(server.stop)
  const file = join(desktop.home, 'deployment.json')
  writeFileSync(file, JSON.stringify({ ...JSON.parse(server.deployment), ...members }))
  return { VERBOLO_DEPLOYMENT: file, VERBOLO_DEBUGGING_PORT: '0', VERBOLO_E2E_TESTS: undefined }
}

/** A copy of the built application without its sources, whose user has put an update off until the next start. */
async function installCopy() {
  const [desktop, feed] = await Promise.all([openDesktop(), startUpdateFeed()])
  const folder = join(desktop.home, 'Verbolo')
  for (const name of ['dist', 'package.json']) cpSync(name, join(folder, name), { recursive: true })
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'), 'junction')
  desktop.storeSettings({ updateOnStart: true })
  const variables = await deploy(desktop, { updateFeedUrl: feed.url, updatePublicKey: feed.publicKey })
  const sign = join(desktop.home, 'the new version has run')
  return {
    desktop,
    feed,
    options: { program: join(folder, 'dist/main/main.js'), variables },
    newVersion: {
      'main/main.js': `import { writeFileSync } from 'node:fs'; writeFileSync(${JSON.stringify(sign)}, '')`,
      // A file of this size is unpacked in a thread.
      'page/large.js': 'large '.repeat(200_000),
    },
    hasNewVersionRun: () => existsSync(sign),
  }
}

test('an update at the start goes from 0 to 100 in its window, replaces the application and starts it', async () => {
  const { desktop, feed, options, newVersion, hasNewVersionRun } = await installCopy()
  feed.publish('latest', '2099.1.0', newVersion)
  const [goOn, finish] = [feed.hold('middle'), feed.hold('end')]
  const run = desktop.run(options)
  await run.waitForOutput('Downloaded 0%')
  const page = await desktop.findPage('/updateProgress.html')
  await page.getByText('Downloading Latest Version (2099.1.0)').waitFor()
  await page.locator('progress[value="50"]').waitFor()
  goOn()
  await page.locator('progress[value="100"]').waitFor()
  finish()
  expect(await run.ended).toBe(0)
  await expect.poll(hasNewVersionRun).toBe(true)
  expect(desktop.readSettings().updateOnStart).toBe(false)
})

test('a forged update is refused: the start goes on where the feed shows it, and ends with 4 where the download does', async () => {
  const { desktop, feed, options, newVersion } = await installCopy()
  const program = readFileSync(options.program, 'utf8')
  feed.publish('latest', '2099.1.0', newVersion, { key: createKeys().privateKey })
  const first = await desktop.start(options)
  expect(first.readOutput()).toContain('its signature doesn’t fit')
  first.process.kill()
  await first.ended

  feed.publish('latest', '2099.1.0', newVersion, { contents: { 'main/main.js': 'forged' } })
  const goOn = feed.hold()
  const second = desktop.run(options)
  await second.waitForOutput('Downloaded 0%')
  const context = (await desktop.findPage('/updateProgress.html')).context()
  goOn()
  await answerDialog(context, 'Exit')
  expect(await second.ended).toBe(4)
  expect(readFileSync(options.program, 'utf8')).toBe(program)
})

test('who closes the update window gets the editor, which offers the update once it has come', async () => {
  const { desktop, feed, options, newVersion, hasNewVersionRun } = await installCopy()
  feed.publish('latest', '2099.1.0', newVersion)
  const goOn = feed.hold()
  const run = desktop.run(options)
  await run.waitForOutput('Downloaded 0%')
  await (await desktop.findPage('/updateProgress.html')).close()
  await run.waitForOutput('The main window is ready')
  const page = await desktop.findPage('/index.html')
  await page.getByText('Updating Verbolo').waitFor()
  goOn()
  // Nobody is signed in here, and that question covers the bar.
  await page.getByText('relaunch now').evaluate((link: HTMLElement) => void setTimeout(() => link.click()))
  expect(await run.ended).toBe(0)
  await expect.poll(hasNewVersionRun).toBe(true)
})

test('an update that needs a new installation leaves the editor as it is, and a line under its header says so', async () => {
  const { desktop, feed, options, newVersion } = await installCopy()
  feed.publish('latest', '2099.1.0', { ...newVersion, 'packages.json': '{ "koffi": "99.0.0" }' })
  const { page, readOutput } = await desktop.start(options)
  await page.getByText('Verbolo 2099.1.0 is available, but not as an update').waitFor()
  expect(readOutput()).toContain('The update needs koffi 99.0.0')
  expect(feed.requests.filter(path => path.endsWith('.zip'))).toHaveLength(1)
  await expect.poll(() => desktop.readSettings().updateOnStart).toBe(false)
})

test('npm start leaves an open window what it runs on, and both say so; once that is closed, it builds', async () => {
  const { desktop, page, process: application, ended } = await (await openDesktop()).start()
  const checkout = join(desktop.home, 'checkout')
  cpSync('scripts', join(checkout, 'scripts'), { recursive: true })
  for (const name of ['package.json', 'package-lock.json']) cpSync(name, join(checkout, name))
  symlinkSync(resolve('node_modules'), join(checkout, 'node_modules'), 'junction')
  mkdirSync(join(checkout, 'src'))
  const built = join(checkout, 'dist/main/main.js')
  mkdirSync(dirname(built), { recursive: true })
  writeFileSync(built, '')
  const build = () =>
    spawnSync(process.execPath, [join(checkout, 'scripts/build.mjs'), '--if-changed'], {
      env: { ...desktop.variables, npm_lifecycle_event: 'start' },
      encoding: 'utf8',
    })

  expect(build()).toMatchObject({ status: 0, stderr: expect.stringContaining('close it and run npm start') })
  await page.getByText('close Verbolo and start it again').waitFor()

  // Its record stays behind.
  application.kill('SIGKILL')
  await ended
  expect(build()).toMatchObject({ status: 1, stderr: expect.stringContaining('src/main/main.ts') })
})

test('a checkout asks no feed; its crashes are reported with the logs, that of the main process at the next start', async () => {
  const [desktop, feed] = await Promise.all([openDesktop(), startUpdateFeed()])
  const reports: unknown[] = []
  const service = createServer(async (request, response) =>
    response.end(void reports.push(await json(request))),
  )
  await once(service.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => void service.close().closeAllConnections())
  const crashReportUrl = `http://127.0.0.1:${(service.address() as AddressInfo).port}/`
  const variables = await deploy(desktop, {
    crashReportUrl,
    updateFeedUrl: feed.url,
    updatePublicKey: feed.publicKey,
  })

  const first = await desktop.start({ variables })
  await first.waitForOutput('End of initialization')
  first.page.evaluate(() => window.verboloNodeShim.crash()).catch(() => {})
  await expect.poll(() => reports).toHaveLength(1)
  first.process.kill('SIGKILL')
  await first.ended
  desktop.run({ variables })
  await expect
    .poll(() => reports)
    .toMatchObject([
      { error: { message: 'The page of the main window ended unexpectedly' } },
      {
        error: { message: 'The last run of the main process ended abruptly' },
        attributes: { productName: 'Verbolo', channel: 'production', processType: 'main', level: 'error' },
        attachments: [
          { name: 'main.log', text: expect.stringContaining('End of initialization') },
          { name: 'renderer.log' },
        ],
      },
    ])
  expect(feed.requests).toEqual([])
})
