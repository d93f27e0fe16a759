import type { Page } from 'playwright-core'

/** A question or a file dialog in a window of its own. It may close at any time, which is no failure. */
export class DialogWindow {
  readonly kind: 'message' | 'open' | 'save'
  /** Of a file dialog, its kinds of files. */
  readonly text: string
  readonly buttons: string[]
  private readonly page: Page

  /** The newest one that can be answered. */
  static async find(main: Page): Promise<DialogWindow | undefined> {
    const page = main
      .context()
      .pages()
      .findLast(page => page.url().includes('/.shell/dialogs/'))
    const facts = await page?.evaluate(readFacts).catch(() => undefined)
    return page && facts?.buttons.length ? new DialogWindow(page, facts) : undefined
  }

  private constructor(page: Page, { kind, text, buttons }: ReturnType<typeof readFacts>) {
    this.page = page
    this.kind = kind
    this.text = text
    this.buttons = buttons
  }

  press(label: string): Promise<void> {
    return this.close(label => {
      for (const button of document.querySelectorAll<HTMLElement>('.buttons button'))
        if (button.textContent === label) button.click()
    }, label)
  }

  /** As the dialog itself answers when the way through its folders has been gone. */
  choose(file: string): Promise<void> {
    return this.close(
      file => void fetch(`${location.pathname}/answer`, { method: 'POST', body: JSON.stringify([file]) }),
      file,
    )
  }

  private async close(answer: (text: string) => void, text: string): Promise<void> {
    const closed = this.page.waitForEvent('close').catch(() => {})
    await this.page.evaluate(answer, text).catch(() => {})
    if (!this.page.isClosed()) await closed
  }
}

function readFacts() {
  const has = (selector: string) => document.querySelector(selector) !== null
  return {
    kind: has('.name input') ? ('save' as const) : has('.places') ? ('open' as const) : ('message' as const),
    text: document.querySelector('select, .texts')?.textContent ?? '',
    buttons: [...document.querySelectorAll('.buttons button')].map(button => button.textContent ?? ''),
  }
}
