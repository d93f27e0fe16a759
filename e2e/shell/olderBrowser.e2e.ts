import { resolve } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startsScripts } from '../../src/shell/testing/machine'
import { openTestShell } from './openTestShell'

const scriptTest = test.runIf(startsScripts)
const browser = resolve('e2e/shell/olderBrowser.mjs')

async function openShellWithout(command: string) {
  const app = await openTestShell({ browser, browserFlags: [`--lacks=${command}`] })
  onTestFinished(app.close)
  return app
}

scriptTest('a browser that can’t list the displays opens its windows on its own', async () => {
  const { shell, openWindow } = await openShellWithout('Emulation.getScreenInfos')
  const { run } = await openWindow()
  const size = await run(() => ({ width: screen.width, height: screen.height }))
  expect(shell.system.getDisplays()).toMatchObject([{ bounds: size, workArea: { x: 0, y: 0 } }])
})

scriptTest('where no window can be opened, the browser is named with its version', async () => {
  const { shell } = await openShellWithout('Storage.setCookies')
  await expect(shell.app.whenReady()).rejects.toThrow(
    /with .* \d+\.\d+.* \(.*olderBrowser\.mjs\)\. Storage\.setCookies: /,
  )
})
