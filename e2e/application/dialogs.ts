import { setTimeout } from 'node:timers/promises'
import type { BrowserContext, Page } from 'playwright-core'

const patience = 60_000

/** A window of the application, or all of them where none lasts. */
type Owner = Page | BrowserContext

/** The open dialog of the page's application that has this button, if there is one. */
export async function findDialog(page: Owner, button: string): Promise<Page | undefined> {
  for (const other of ('context' in page ? page.context() : page).pages()) {
    const isThere = () => other.getByRole('button', { name: button, exact: true }).isVisible()
    // A dialog may close while it is being looked at.
    if (other !== page && (await isThere().catch(() => false))) return other
  }
  return undefined
}

export async function waitForDialog(page: Owner, button: string): Promise<Page> {
  for (const end = Date.now() + patience; Date.now() < end && !page.isClosed(); await setTimeout(20)) {
    const dialog = await findDialog(page, button)
    if (dialog) return dialog
  }
  throw new Error(`No dialog came with the button "${button}"`)
}

/** Waits for a dialog with this button and presses it, in a save dialog after typing the name. */
export async function answerDialog(page: Owner, button: string, fileName?: string): Promise<void> {
  const dialog = await waitForDialog(page, button)
  if (fileName) await dialog.getByRole('textbox').fill(fileName)
  const closed = new Promise(resolve => dialog.once('close', resolve))
  // The driver's own click would fail where the dialog is gone before it has heard back.
  await dialog
    .getByRole('button', { name: button, exact: true })
    .evaluate((element: HTMLElement) => void window.setTimeout(() => element.click()))
  await closed
}
