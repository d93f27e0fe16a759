import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { hasXdotool } from '../../src/shell/testing/machine'
import { answerDialog } from './dialogs'
import { openDesktop } from './startApplication'

async function drop(page: Page, file: string) {
  const session = await page.context().newCDPSession(page)
  const data = { items: [], files: [file], dragOperationsMask: 16 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data })
  }
}

async function close(page: Page) {
  await page.getByRole('menubar').getByText('File', { exact: true }).click()
  await page.getByRole('menuitem', { name: 'Close' }).click()
}

test.runIf(hasXdotool)(
  'a dropped text is asked about when the window closes, saved, and opened by the next start',
  async () => {
    const desktop = await openDesktop()
    const expectTitle = (title: string) =>
      expect.poll(() => desktop.xdotool('getactivewindow', 'getwindowname')).toBe(title)
    const notes = join(desktop.home, 'notes.txt')
    writeFileSync(notes, 'Never lose this')

    const { page, ended } = await desktop.start({ variables: { VERBOLO_E2E_TESTS: undefined } })
    await page.getByRole('button', { name: 'Account' }).waitFor()
    await drop(page, notes)
    await expectTitle('Never lose this - Unsaved')
    await close(page)
    await answerDialog(page, 'Cancel')
    await expectTitle('Never lose this - Unsaved')
    await close(page)
    await answerDialog(page, 'Save and Quit')
    await answerDialog(page, 'Save', join(desktop.home, 'Talk'))
    expect(await ended).toBe(0)

    const file = join(desktop.home, 'Talk', 'Talk.verbolo')
    expect(existsSync(file)).toBe(true)
    await desktop.start({ args: [file] })
    await expectTitle('Talk')
  },
)
